import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { clickWithCare, insist } from './patience';

const roles = { button: '*[self::button or @role="button"]', textbox: 'textarea' };

/** What a walk through any browser finds things by. */
interface Places {
  getByTestId(id: string): Place;
  getByText(text: string): Place;
  getByLabel(label: string): Place;
  getByRole(role: keyof typeof roles, options?: { readonly name?: string }): Place;
}

/** What it does with them: a part of Playwright's `Locator`. */
export interface Place extends Places {
  waitFor(): Promise<void>;
  first(): Place;
  click(): Promise<void>;
  fill(text: string): Promise<void>;
  evaluate<T>(look: (element: HTMLElement) => T): Promise<T>;
}

/** A page in any browser: a part of Playwright's `Page`. */
export interface AnyPage extends Places {
  goto(address: string): Promise<unknown>;
  reload(): Promise<unknown>;
  goBack(): Promise<unknown>;
  evaluate<T>(look: () => T): Promise<T>;
}

/** Asks the program that drives the browser. */
type Ask = <T>(method: string, path: string, body?: object) => Promise<T>;

class WebKitPlace implements Place {
  protected readonly ask: Ask;
  readonly #path: string;

  constructor(ask: Ask, path: string) {
    this.ask = ask;
    this.#path = path;
  }

  getByTestId(id: string): Place {
    return this.#below(`*[@data-testid="${id}"]`);
  }

  getByText(text: string): Place {
    return this.#below(`*[text()[contains(., "${text}")]]`);
  }

  getByLabel(label: string): Place {
    return this.#below(`*[@id = //label[contains(., "${label}")]/@for]`);
  }

  getByRole(role: keyof typeof roles, { name = '' } = {}): Place {
    const named = ['@aria-label', '@title', '.'].map((place) => `contains(${place}, "${name}")`).join(' or ');
    return this.#below(`${roles[role]}[${named}]`);
  }

  first(): Place {
    return this;
  }

  async waitFor(): Promise<void> {
    await insist(() => this.#find());
  }

  evaluate<T>(look: (element: HTMLElement) => T): Promise<T> {
    return insist(async () => this.#run(look, await this.#find()));
  }

  click(): Promise<void> {
    return clickWithCare(() => this.#use('click'));
  }

  async fill(text: string): Promise<void> {
    await this.#use('clear');
    await this.#use('value', { text });
  }

  #below(path: string): Place {
    return new WebKitPlace(this.ask, `${this.#path}//${path}`);
  }

  #run<T>(script: (...args: never[]) => T, ...args: readonly unknown[]): Promise<T> {
    return this.ask('POST', 'execute/sync', { script: `return (${String(script)})(...arguments)`, args });
  }

  /** The first one that isn't hidden. */
  #find(): Promise<object> {
    const find = (path: string) => {
      const found = document.evaluate(path, document, null, XPathResult.ORDERED_NODE_ITERATOR_TYPE);
      let element;
      while ((element = found.iterateNext() as Element | null)) if (element.checkVisibility()) return element;
      throw new Error(`There is no ${path}`);
    };
    return this.#run(find, this.#path);
  }

  #use(action: string, body?: object): Promise<void> {
    return insist(async () => {
      const element = await this.#find();
      await this.#run(bringInReach, element);
      try {
        await this.ask('POST', `element/${Object.values(element)[0]}/${action}`, body);
      } catch (error) {
        throw new Error(`${action} reaches ${await this.#run(whatLiesOver, element)}`, { cause: error });
      }
    });
  }
}

/** What the edge of the window cuts would be refused, and a click would miss what still moves. */
async function bringInReach(element: Element): Promise<void> {
  element.scrollIntoView({ block: 'center' });
  const { x, y } = element.getBoundingClientRect();
  for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame);
  const now = element.getBoundingClientRect();
  if (now.x !== x || now.y !== y) throw new Error('It still moves');
}

function whatLiesOver(element: Element): string {
  const { x, y, width, height } = element.getBoundingClientRect();
  const found = document.elementFromPoint(x + width / 2, y + height / 2);
  return `${width}×${height} at ${x}, ${y} in ${innerWidth}×${innerHeight}: ${found?.outerHTML.slice(0, 300)}`;
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0);
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

/** A phone with WebKit, the engine of Safari, on a screen that nobody sees. */
export class WebKitPage extends WebKitPlace implements AnyPage {
  readonly close: () => Promise<void>;

  private constructor(ask: Ask, close: () => Promise<void>) {
    super(ask, '/html');
    this.close = close;
  }

  static async open(driver: string): Promise<WebKitPage> {
    const home = await mkdtemp(join(tmpdir(), 'fennostrada-webkit-'));
    await mkdir(join(home, '.config/gtk-3.0'), { recursive: true });
    // Otherwise the buttons of the window make it wider than a phone.
    await writeFile(join(home, '.config/gtk-3.0/gtk.css'), '* { min-width: 0; padding: 0 }');
    const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1280x1000x24'], { stdio: ['ignore', 'pipe', 'ignore'] });
    const [display] = await once(screen.stdout, 'data');
    const port = await freePort();
    // In the locale "C" it speaks English. On the bus of a desktop it would find a service that mounts a folder in its home.
    const env = {
      ...process.env,
      HOME: home,
      DISPLAY: `:${String(display).trim()}`,
      LC_ALL: 'C',
      DBUS_SESSION_BUS_ADDRESS: 'disabled:',
    };
    const program = spawn(driver, [`--port=${port}`], { env, stdio: 'ignore' });
    const send = async (method: string, path: string, body = {}) => {
      const options = method === 'POST' ? { method, body: JSON.stringify(body) } : { method };
      const { value } = await (await fetch(`http://127.0.0.1:${port}/session${path}`, options)).json();
      if (value?.error) throw new Error(`${path}: ${value.error} ${value.message}`);
      return value;
    };
    const { sessionId } = await insist(() => send('POST', '', { capabilities: {} }));
    const ask: Ask = (method, path, body) => send(method, `/${sessionId}/${path}`, body);
    await ask('POST', 'window/rect', { x: 0, y: 0, width: 375, height: 850 });
    return new WebKitPage(ask, async () => {
      await send('DELETE', `/${sessionId}`);
      program.kill();
      screen.kill();
      await rm(home, { recursive: true, force: true });
    });
  }

  goto(url: string): Promise<void> {
    return this.ask('POST', 'url', { url });
  }

  reload(): Promise<void> {
    return this.ask('POST', 'refresh');
  }

  goBack(): Promise<void> {
    return this.ask('POST', 'back');
  }
}
