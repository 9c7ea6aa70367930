import type { BrowserContext, CDPSession, Page } from 'playwright-core';
import { installWatch } from './watch';

export interface Conditions {
  /** How many times slower the processor is than that of this machine. */
  readonly slowdown: number;
  /** Milliseconds added to every answer. */
  readonly delay: number;
}

/** For so long a new window keeps the processor busy with itself. A family's browser is open already. */
const rest = 500;

/** How long a finger stays on the glass. */
const press = 80;

/** A phone on which a user is signed in. */
export class Device {
  readonly #context: BrowserContext;
  readonly #address: string;
  #page: Page | undefined;
  #session: CDPSession | undefined;

  private constructor(context: BrowserContext, address: string) {
    this.#context = context;
    this.#address = address;
  }

  static async from(signedIn: Page, address: string): Promise<Device> {
    const context = signedIn.context();
    await context.addInitScript(installWatch);
    const device = new Device(context, address);
    device.#page = signedIn;
    return device;
  }

  get page(): Page {
    if (!this.#page) throw new Error('No page is open');
    return this.#page;
  }

  get session(): CDPSession {
    if (!this.#session) throw new Error('No page is open');
    return this.#session;
  }

  /** Opens an address in a new window. Unless it comes back, the browser has kept no file from earlier visits. */
  async open(path: string, { slowdown, delay }: Conditions, comesBack = false): Promise<Page> {
    await this.#page?.close();
    const page = await this.#context.newPage();
    const session = await this.#context.newCDPSession(page);
    await session.send('Network.enable');
    if (!comesBack) await session.send('Network.clearBrowserCache');
    await session.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: delay,
      downloadThroughput: -1,
      uploadThroughput: -1,
    });
    await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
    await this.#answerQuestionsLater(delay);
    this.#page = page;
    this.#session = session;
    await page.waitForTimeout(rest);
    await page.goto(this.#address + path, { waitUntil: 'commit' });
    return page;
  }

  /** The service has an origin of its own, so browsers send preflight requests. They slow all but these, so the service does it. */
  async #answerQuestionsLater(delay: number): Promise<void> {
    const faults = `${this.#address}/__test/faults`;
    await fetch(faults, { method: 'DELETE' });
    await fetch(faults, { method: 'POST', body: JSON.stringify({ path: '*', method: 'OPTIONS', delay }) });
  }

  /** A tap as a finger does it: down, a moment, up. */
  async tap(selector: string): Promise<void> {
    const place = this.page.locator(selector).first();
    await place.scrollIntoViewIfNeeded();
    const box = await place.boundingBox();
    if (!box) throw new Error(`There is no ${selector} to tap`);
    await this.page.mouse.click(box.x + box.width / 2, box.y + Math.min(box.height / 2, 40), { delay: press });
  }
}
