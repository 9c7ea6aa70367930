import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  chromium,
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type Locator,
  type Page,
} from 'playwright-core';
import { delay, secondTap } from '../src/base/timing';

let lastClick = -secondTap;

/**
 * Has clicks come as far apart as those of a user who looks first. On a quick machine the app would take some for the second
 * tap of a child, and drop them. Walks that mean one use `dblclick`.
 */
function clickWithCare(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator & { careful?: true };
  if (locators.careful) return;
  locators.careful = true;
  const click = Reflect.get(locators, 'click') as Locator['click'];
  locators.click = async function (this: Locator, options) {
    await delay(Math.max(0, lastClick + secondTap - performance.now()));
    await click.call(this, options);
    lastClick = performance.now();
  };
}

/** The built app with a service of its own: fresh accounts, the books of the tests, a real browser. */
export class App {
  readonly address: string;
  readonly #service: ChildProcess;
  readonly #browser: Browser;
  readonly #data: string;
  readonly #codes = new Map<string, string>();
  readonly #policyFaults: string[] = [];
  #phones = 0;

  private constructor(address: string, service: ChildProcess, browser: Browser, data: string) {
    this.address = address;
    this.#service = service;
    this.#browser = browser;
    this.#data = data;
    service.stdout?.on('data', (output: Buffer) => {
      for (const [, phone = '', code = ''] of output.toString().matchAll(/SMS to (\d+): (\d+)/g)) this.#codes.set(phone, code);
    });
  }

  static async start(books = 'backend/fixtures/books', args: string[] = []): Promise<App> {
    const data = await mkdtemp(join(tmpdir(), 'fennostrada-'));
    const env = { ...process.env, PORT: '0', DATA: data, BOOKS: books, FAULTS: 'on' };
    const service = spawn(process.execPath, ['dist/backend/main.js'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
    const port = await new Promise<string>((ready, fail) => {
      service.stdout.on('data', (output: Buffer) => {
        const [, found] = /runs at http:\/\/localhost:(\d+)/.exec(output.toString()) ?? [];
        if (found) ready(found);
      });
      service.once('exit', () => fail(new Error('The service ended before it was ready')));
    });
    const executablePath = process.env.CHROMIUM;
    const browser = await chromium.launch({ args, ...(executablePath ? { executablePath } : {}) });
    // The app calls its service at "localhost": for browsers that is another origin than this one, as in production.
    return new App(`http://127.0.0.1:${port}`, service, browser, data);
  }

  /** A device on which the app has never run. */
  async open(path = '/', options: BrowserContextOptions = {}): Promise<Page> {
    const context = await this.#browser.newContext({ viewport: { width: 375, height: 812 }, locale: 'en-US', ...options });
    this.#watch(context);
    const page = await context.newPage();
    clickWithCare(page);
    page.setDefaultTimeout(15_000);
    await page.goto(this.address + path);
    return page;
  }

  /** A browser whose records outlive it, in this folder. */
  async openWith(profile: string): Promise<Page> {
    const executablePath = process.env.CHROMIUM;
    const context = await chromium.launchPersistentContext(profile, {
      locale: 'en-US',
      ...(executablePath ? { executablePath } : {}),
    });
    this.#watch(context);
    const [page = await context.newPage()] = context.pages();
    clickWithCare(page);
    page.setDefaultTimeout(15_000);
    await page.goto(this.address);
    return page;
  }

  async agree(page: Page): Promise<void> {
    await page.getByRole('button', { name: 'Guardian agrees and continues' }).click();
  }

  /** From the sign-in page into the app. */
  async signIn(page: Page, phone = this.newPhone()): Promise<string> {
    await page.getByTestId('auth-entry-sms').click();
    await page.getByLabel('Phone number').fill(phone);
    await page.getByRole('button', { name: 'Send code' }).click();
    await page.getByRole('button', { name: /Resend/ }).waitFor();
    await page.getByLabel('SMS code').first().pressSequentially(this.codeFor(phone));
    return phone;
  }

  /** A device whose user is signed in, at this address. */
  async openSignedIn(path = '/', options: BrowserContextOptions = {}): Promise<Page> {
    const page = await this.open(path, options);
    await this.agree(page);
    await this.signIn(page);
    await page.waitForURL((url) => !url.pathname.startsWith('/login'));
    return page;
  }

  newPhone(): string {
    this.#phones += 1;
    return `1380013${String(8000 + this.#phones)}`;
  }

  codeFor(phone: string): string {
    const code = this.#codes.get(phone);
    if (!code) throw new Error(`No code was sent to ${phone}`);
    return code;
  }

  /** Lets the next answers go wrong, as `backend/faults.ts` says; without a fault all are right again. */
  async disturb(fault?: Readonly<Record<string, unknown>>): Promise<void> {
    const request = fault ? { method: 'POST', body: JSON.stringify(fault) } : { method: 'DELETE' };
    await fetch(`${this.address}/__test/faults`, request);
  }

  /** For how many seconds the access tokens live that are issued from now on. */
  async letTokensLive(seconds: number): Promise<void> {
    await fetch(`${this.address}/__test/lifetimes`, { method: 'POST', body: JSON.stringify({ accessToken: seconds }) });
  }

  /** The operators' switches; the app hears of them the next time it asks. */
  async configure(values: Readonly<Record<string, unknown>>): Promise<void> {
    await writeFile(join(this.#data, 'client-config.json'), JSON.stringify(values));
  }

  /** The notifications for all families, as `backend/news/notifications.ts` reads them. */
  async tell(notifications: readonly object[]): Promise<void> {
    await writeFile(join(this.#data, 'notifications.json'), JSON.stringify(notifications));
  }

  /** What a page tries to load or run against its content policy is a fault of the page or of that policy. */
  #watch(context: BrowserContext): void {
    context.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) this.#policyFaults.push(message.text());
    });
  }

  async stop(): Promise<void> {
    await this.#browser.close();
    this.#service.kill();
    await rm(this.#data, { recursive: true, force: true });
    if (this.#policyFaults.length > 0) throw new Error(this.#policyFaults.join('\n'));
  }
}
