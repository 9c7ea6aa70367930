import type { Page } from 'playwright-core';
import type { App } from '../../e2e/app';
import type { BarePages } from './bare-pages';
import { Device, type Conditions } from './device';
import type { Samples } from './samples';

export const book = 'who-ate-my-noodles';
export const longBook = 'sixty-pages';

/** Kilobytes, as they were sent, that had arrived by then. */
async function weightOf(page: Page, until: number, kind: RegExp): Promise<number> {
  const files = await page.evaluate(() =>
    performance.getEntriesByType('resource').map((entry) => {
      const { name, responseEnd: end, encodedBodySize: bytes } = entry as PerformanceResourceTiming;
      return { name, end, bytes };
    }),
  );
  return files.reduce((sum, { name, end, bytes }) => (kind.test(name) && end <= until ? sum + bytes : sum), 0) / 1000;
}

const pageOf = (number: number) => `[data-page="${number}"]`;
const shelf = '[data-level]';

/** Time for a child to look before it taps, and for the app to prepare. */
const aLook = 1_500;

const shown = (page: Page, place: string) => page.evaluate((wanted) => window.watch.shown(wanted), place);
const tappedAt = (page: Page) => page.evaluate(() => window.watch.tappedAt);
const tapBook = (device: Device, key: string) => device.tap(`${shelf} [data-testid="book-title-${key}"]`);

async function turnTo(page: Page, number: number): Promise<number> {
  const before = await page.evaluate((wanted) => window.watch.turnTo(wanted), pageOf(number));
  return (await shown(page, pageOf(number))) - before;
}

/** What a new family sees first: the question to its guardian. */
export async function firstForm(app: App, bare: BarePages, conditions: Conditions, samples: Samples): Promise<void> {
  for (const [name, path] of [
    ['bare form', bare.form],
    ['form', '/'],
  ] as const) {
    const device = await Device.from(await app.open(bare.form), app.address);
    const page = await device.open(path, conditions);
    samples.add(name, await page.evaluate(() => window.watch.drawn('button')));
    await page.context().close();
  }
}

/** Pages that the next start would show first. Without any record at all, the app would take the device for a new one. */
function forgetPages(): void {
  for (const key of Object.keys(localStorage)) if (key.startsWith('fennostrada_first_screen:')) localStorage.removeItem(key);
}

/** The pages that the next start shows first are those of another build from now on. */
function release(): void {
  for (const [key, kept] of Object.entries(localStorage) as [string, string][]) {
    if (key.startsWith('fennostrada_first_screen:')) {
      localStorage.setItem(key, JSON.stringify({ ...(JSON.parse(kept) as object), app: '/assets/of-the-last-release.js' }));
    }
  }
}

/**
 * From nothing to a book and to the shelf, beside a bare page that shows the same: when all files of the app are new, and
 * later, with the first screen and without it.
 */
export async function start(device: Device, bare: BarePages, conditions: Conditions, samples: Samples): Promise<void> {
  for (const [name, barePath, path, place] of [
    ['book', bare.book, `/learn/${book}`, pageOf(1)],
    ['shelf', bare.shelf, '/', shelf],
  ] as const) {
    const barePage = await device.open(barePath, conditions);
    samples.add(`bare ${name}`, await shown(barePage, place));
    if (name === 'book') samples.add('bare next page', await turnTo(barePage, 2));
    await device.open(path, conditions);
    for (const visit of ['release', 'again', 'alone']) {
      // The app remembers what it shows.
      if (visit !== 'alone') await device.page.waitForTimeout(4 * aLook);
      if (visit !== 'again') await device.page.evaluate(visit === 'release' ? release : forgetPages);
      const page = await device.open(path, conditions, visit !== 'release');
      const at = await shown(page, place);
      samples.add(`${name} ${visit}`, at);
      samples.add(`${name} ${visit} taps`, Math.max(at, await page.evaluate(() => window.watch.answering())));
      if (visit === 'alone') samples.add(`${name} script`, await weightOf(page, at, /\.js$/));
    }
  }
}

/** On from the shelf, as a child would go. */
export async function read(device: Device, samples: Samples): Promise<void> {
  const { page } = device;
  await page.waitForTimeout(aLook);
  const opened = shown(page, pageOf(1));
  await tapBook(device, book);
  samples.add('tap', (await opened) - (await tappedAt(page)));
  await page.waitForTimeout(aLook);
  samples.add('next page', await turnTo(page, 2));
  await page.waitForTimeout(aLook);
  const heard = page.evaluate(() => window.watch.sounding());
  await device.tap(`${pageOf(2)} [data-sentence] > button`);
  samples.add('sound', (await heard) - (await tappedAt(page)));
}

/** Frames out of a hundred that were lost, or showed a place without its picture, while a finger scrolls on and on. */
async function scroll(device: Device, path: string, places: string, conditions: Conditions): Promise<number> {
  const page = await device.open(path, conditions);
  await shown(page, places);
  await page.waitForTimeout(2 * aLook);
  await page.evaluate((wanted) => window.watch.frames(wanted), places);
  await device.session.send('Input.synthesizeScrollGesture', { x: 180, y: 500, yDistance: -8_000, speed: 2_000 });
  const { poor, all } = await page.evaluate((wanted) => window.watch.frames(wanted), places);
  return (poor / all) * 100;
}

export async function scrollBook(device: Device, bare: BarePages, conditions: Conditions, samples: Samples): Promise<void> {
  samples.add('bare book frames', await scroll(device, bare.longBook, '[data-page]', conditions));
  samples.add('book frames', await scroll(device, `/learn/${longBook}`, '[data-page]', conditions));
}

export async function scrollShelf(device: Device, bare: BarePages, conditions: Conditions, samples: Samples): Promise<void> {
  samples.add('bare shelf frames', await scroll(device, bare.shelf, `${shelf} > *`, conditions));
  // Some rows of books that aren't drawn yet are a place without its picture, too.
  samples.add('shelf frames', await scroll(device, '/', `${shelf} li, ${shelf} ul:empty`, conditions));
}
