import { writeFile } from 'node:fs/promises';
import axe from 'axe-core';
import type { Locator, Page } from 'playwright-core';
import { App } from '../../e2e/app';
import { delay } from '../../src/base/timing';

/** For so many milliseconds a page stands before it is left alone: what a start asks for after its first page is no news. */
const settlingMs = 3_000;

/** For so many milliseconds a page is left alone, to see what it asks by itself: longer than the pause of any poll. */
const silenceMs = 6_000;

/** A step that finds nothing to tap says so after this many milliseconds. */
const stepMs = 10_000;

/** A device in the hands of the tour. */
export class Visitor {
  readonly app: App;
  readonly page: Page;
  readonly #picture: (name: string) => string;
  readonly #asked: string[] = [];

  constructor(app: App, page: Page, picture: (name: string) => string) {
    this.app = app;
    this.page = page;
    this.#picture = picture;
    page.setDefaultTimeout(stepMs);
    page.on('request', (request) => {
      const { pathname } = new URL(request.url());
      if (pathname.startsWith('/api')) {
        this.#asked.push(`asks by itself: ${request.method()} ${pathname.replace(/\d{3,}|[0-9a-f-]{16,}/g, '…')}`);
      }
    });
    page.on('pageerror', (error) => this.#asked.push(`error: ${String(error).split('\n')[0]}`));
  }

  id(name: string): Locator {
    return this.page.getByTestId(name).filter({ visible: true }).first();
  }

  /** The first whose test id begins so. */
  idOf(prefix: string): Locator {
    return this.page.locator(`[data-testid^="${prefix}"]`).filter({ visible: true }).first();
  }

  button(name: string | RegExp): Locator {
    return this.page.getByRole('button', { name }).filter({ visible: true }).first();
  }

  async go(path: string): Promise<void> {
    await this.page.goto(this.app.address + path);
  }

  /** Writes down what stands there now. */
  async see(name: string): Promise<void> {
    const { page } = this;
    await this.#whole();
    const path = this.#picture(name);
    // What differs each time: a code with its end, and the revision of the build.
    const mask = [page.getByTestId('statistics-sharing-issued-code').locator('..'), page.getByText(revision)];
    await page.screenshot({ path: `${path}.png`, animations: 'disabled', caret: 'hide', mask });
    const read = withoutChance(await page.locator('body').ariaSnapshot());
    await page.evaluate(axe.source);
    const objections = await page.evaluate(findObjections);
    await delay(settlingMs);
    this.#asked.length = 0;
    await delay(silenceMs);
    await writeFile(`${path}.txt`, [read, ...new Set([...objections, ...this.#asked.toSorted()])].join('\n'));
  }

  /** Pages arrive in pieces, and slide in. */
  async #whole(): Promise<void> {
    await delay(500);
    const isWhole = () =>
      document.body.innerText.trim() !== '' &&
      ![...document.querySelectorAll('[data-waiting]')].some((piece) => piece.checkVisibility());
    await this.page.waitForFunction(isWhole, null, { timeout: stepMs }).catch(() => undefined);
    await delay(700);
  }
}

/** Runs in a page. */
async function findObjections(): Promise<string[]> {
  const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run();
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html }) => `axe-core objects: ${id} ${html.replace(/ class="[^"]*"/g, '').slice(0, 120)}`),
  );
}

const revision = /\([0-9a-f]{7,}\)/;

/** Without what differs each time. */
const withoutChance = (text: string) =>
  text
    .replace(/\d{4}-\d\d-\d\d \d\d:\d\d/g, '(date)')
    .replace(/\b\d?\d:\d\d\b/g, '(time)')
    .replace(/\b\d+s\)/g, '(seconds))')
    .replace(revision, '(revision)')
    // An announcement that has been read out.
    .replace(/\n *- status$/gm, '')
    .replace(/(strong: )\w{3} \w{3}$|(status: )\w( \w){5}$/gm, '$1$2(code)');
