import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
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
import { delay } from '../src/base/timing';
import { growOld } from './oldest-browser';
import { clickWithCare, insist, patience } from './patience';
import { WebKitPage, type AnyPage } from './webkit';

/** The browsers that walk the main roads. */
export const engines = ['Chromium', ...(process.env.WEBKIT_DRIVER ? ['WebKit'] : [])];

const phone = { viewport: { width: 375, height: 812 }, locale: 'en-US' };

const chromiumPath = process.env.CHROMIUM ? { executablePath: process.env.CHROMIUM } : {};

function makeClicksCareful(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator & { careful?: true };
  if (locators.careful) return;
  locators.careful = true;
  const click = Reflect.get(locators, 'click') as Locator['click'];
  locators.click = function (this: Locator, options) {
    return clickWithCare(() => click.call(this, options));
  };
}

/** Answers that a walk still gives to a page end with it, and are no failure. */
export async function closeDevice(device: BrowserContext): Promise<void> {
  // Some walks have closed theirs already.
  await Promise.allSettled([device, ...device.pages()].map((place) => place.unrouteAll({ behavior: 'ignoreErrors' })));
  await device.close();
}

/** The built app with a service of its own: fresh accounts, the books of the tests, a real browser. */
export class App {
  readonly address: string;
  readonly #service: ChildProcess;
  readonly #browser: Browser;
  readonly #data: string;
  readonly #policyFaults: string[] = [];
  /** What is open in browsers. */
  readonly #devices: { readonly close: () => Promise<void> }[] = [];
  /** Files that a walk has written, as they were. */
  readonly #before = new Map<string, string>();
  #phones = 0;

  private constructor(address: string, service: ChildProcess, browser: Browser, data: string) {
    this.address = address;
    this.#service = service;
    this.#browser = browser;
    this.#data = data;
  }

  /** `folder` is a checkout that has been built; `data` is what its service knows already, and goes with it. */
  static async start(
    books = 'backend/fixtures/books',
    args: string[] = [],
    { folder = '.', data = mkdtempSync(join(tmpdir(), 'fennostrada-')) } = {},
  ): Promise<App> {
    // First, so that no service goes on without it.
    const browser = await chromium.launch({ args, ...chromiumPath });
    const env = { ...process.env, PORT: '0', DATA: data, BOOKS: books, FAULTS: 'on' };
    const service = spawn(process.execPath, ['dist/backend/main.js'], {
      cwd: folder,
      env,
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const port = await new Promise<string>((ready, fail) => {
      service.stdout.on('data', (output: Buffer) => {
        const [, found] = /runs at http:\/\/localhost:(\d+)/.exec(output.toString()) ?? [];
        if (found) ready(found);
      });
      service.once('exit', () => fail(new Error('The service ended before it was ready')));
    });
    // The app calls its service at "localhost": for browsers that is another origin than this one, as in production.
    return new App(`http://127.0.0.1:${port}`, service, browser, data);
  }

  /** A device on which the app has never run. */
  async open(path = '/', options: BrowserContextOptions = {}): Promise<Page> {
    return this.#begin(await this.#browser.newContext({ ...phone, ...options }), path);
  }

  /** A phone with one of the `engines`, on which the app has never run. Its Chromium can do no more than the oldest one. */
  async openIn(engine: string, path: string): Promise<AnyPage> {
    if (engine === 'Chromium') {
      const device = await this.#browser.newContext(phone);
      await device.addInitScript(growOld);
      return this.#begin(device, path);
    }
    const page = await WebKitPage.open(process.env.WEBKIT_DRIVER ?? '');
    this.#devices.push(page);
    await page.goto(this.address + path);
    return page;
  }

  /** A browser whose records outlive it, in this folder. */
  async openWith(profile: string): Promise<Page> {
    return this.#begin(await chromium.launchPersistentContext(profile, { locale: 'en-US', ...chromiumPath }), '/');
  }

  async #begin(device: BrowserContext, path: string): Promise<Page> {
    this.#devices.push({ close: () => closeDevice(device) });
    // What a page tries to load or run against its content policy is a fault of the page or of that policy.
    device.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) this.#policyFaults.push(message.text());
    });
    const [page = await device.newPage()] = device.pages();
    makeClicksCareful(page);
    page.setDefaultTimeout(patience);
    await page.goto(this.address + path);
    return page;
  }

  async agree(page: AnyPage): Promise<void> {
    await page.getByRole('button', { name: 'Guardian agrees and continues' }).click();
  }

  /** From the sign-in page into the app. */
  async signIn(page: AnyPage, phone = this.newPhone()): Promise<string> {
    await page.getByTestId('auth-entry-sms').click();
    await page.getByLabel('Phone number').fill(phone);
    await page.getByRole('button', { name: 'Send code' }).click();
    await page.getByRole('button', { name: 'Resend' }).waitFor();
    await page
      .getByLabel('SMS code')
      .first()
      .fill(await this.codeFor(phone));
    return phone;
  }

  /** A device whose user is signed in, at this address. */
  async openSignedIn(path = '/', options: BrowserContextOptions = {}, phone = this.newPhone()): Promise<Page> {
    const page = await this.open(path, options);
    await this.agree(page);
    await this.signIn(page, phone);
    await page.waitForURL((url) => !url.pathname.startsWith('/login'));
    return page;
  }

  newPhone(): string {
    this.#phones += 1;
    return `1380013${String(8000 + this.#phones)}`;
  }

  /** What was sent there, and not used yet. */
  codeFor(phone: string): Promise<string> {
    return insist(async () => {
      const answer = await fetch(`${this.address}/__test/sms/${phone}`);
      return ((await answer.json()) as { data: { code: string } }).data.code;
    });
  }

  /** Lets the next answers go wrong, as `backend/faults.ts` says; without a fault all are right again. */
  async disturb(fault?: Readonly<Record<string, unknown>>): Promise<void> {
    const request = fault ? { method: 'POST', body: JSON.stringify(fault) } : { method: 'DELETE' };
    await fetch(`${this.address}/__test/faults`, request);
  }

  /** For how many seconds the access tokens live that are issued from now on. */
  async letTokensLive(seconds = 900): Promise<void> {
    await fetch(`${this.address}/__test/lifetimes`, { method: 'POST', body: JSON.stringify({ accessToken: seconds }) });
  }

  /** The operators' switches; the app hears of them the next time it asks. */
  configure(values: Readonly<Record<string, unknown>>): Promise<void> {
    return this.#edit('client-config.json', values);
  }

  /** The notifications for all families, as `backend/news/notifications.ts` reads them. */
  tell(notifications: readonly object[]): Promise<void> {
    return this.#edit('notifications.json', notifications);
  }

  async #edit(name: string, content: unknown): Promise<void> {
    const path = join(this.#data, name);
    if (!this.#before.has(path)) this.#before.set(path, await readFile(path, 'utf8'));
    await writeFile(path, JSON.stringify(content));
  }

  /** Closes all pages and takes back what was changed in the service, so that the next walk doesn't meet it. */
  async tidyUp(): Promise<void> {
    // A browser that is slow to close a page holds up no walk.
    await Promise.all(this.#devices.splice(0).map((device) => Promise.race([device.close(), delay(10_000)])));
    await Promise.all([this.disturb(), this.letTokensLive(), ...[...this.#before].map(([path, was]) => writeFile(path, was))]);
  }

  async stop(): Promise<void> {
    await this.#browser.close();
    this.#service.kill();
    await rm(this.#data, { recursive: true, force: true });
    if (this.#policyFaults.length > 0) throw new Error(this.#policyFaults.join('\n'));
  }
}
