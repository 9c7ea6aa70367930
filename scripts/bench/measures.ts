import type { Page } from 'playwright-core';
import type { BarePages } from './bare-pages';
import type { Conditions, Device } from './device';
import { chainOf, weightOf } from './requests';
import type { Samples } from './samples';

export const book = 'who-ate-my-noodles';
export const longBook = 'sixty-pages';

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

/**
 * From nothing to a book and to the shelf, each beside a bare page that shows the same: as on a device that has never
 * shown them before, and as on one that has.
 */
export async function start(device: Device, bare: BarePages, conditions: Conditions, samples: Samples): Promise<void> {
  for (const [name, path, place] of [
    ['bare book', bare.book, pageOf(1)],
    ['new book', `/learn/${book}`, pageOf(1)],
    ['book', `/learn/${book}`, pageOf(1)],
    ['bare shelf', bare.shelf, shelf],
    ['new shelf', '/', shelf],
    ['shelf', '/', shelf],
  ] as const) {
    if (name.startsWith('new')) await device.page.evaluate(() => localStorage.clear());
    const page = await device.open(path, conditions);
    const at = await shown(page, place);
    samples.add(name, at);
    samples.add(`${name} script`, await weightOf(page, at, /\.js$/));
    samples.add(`${name} media`, await weightOf(page, at, /^\/media\//));
    samples.add(`${name} questions`, device.questions);
    if (path === bare.book) samples.add('bare next page', await turnTo(page, 2));
    if (!name.startsWith('bare')) samples.add(`${name} taps`, (await page.evaluate(() => window.watch.answering())) - at);
    // The app remembers what it shows.
    if (name.startsWith('new')) await page.waitForTimeout(4 * aLook);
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
  samples.add('far page', await turnTo(page, 7));
  await page.waitForTimeout(aLook);
  samples.add('sound', await soundOf(device, 7));
  await turnTo(page, 4);
  samples.add('new sound', await soundOf(device, 4));
}

async function soundOf(device: Device, number: number): Promise<number> {
  const heard = device.page.evaluate(() => window.watch.sounding());
  await device.tap(`${pageOf(number)} [data-sentence] > button`);
  return (await heard) - (await tappedAt(device.page));
}

/** Frames out of a hundred that were lost, or showed a place without its picture, while somebody scrolls on and on. */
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
  samples.add('shelf frames', await scroll(device, '/', `${shelf} > div > *, ${shelf} > div:empty`, conditions));
}

/** Megabytes that the app still holds each time somebody has read all pages and gone back to the shelf. */
export async function memoryOfReadings(device: Device, times: number): Promise<readonly number[]> {
  const page = await device.open('/', { slowdown: 1, delay: 0 });
  await device.session.send('Performance.enable');
  const memories: number[] = [];
  for (let reading = 0; reading < times; reading += 1) {
    await shown(page, shelf);
    await tapBook(device, longBook);
    await shown(page, pageOf(1));
    await page.waitForTimeout(aLook);
    for (let number = 2; number <= 60; number += 1) await turnTo(page, number);
    await page.getByRole('button', { name: 'Back' }).click();
    await shown(page, shelf);
    await page.waitForTimeout(aLook);
    await device.session.send('HeapProfiler.collectGarbage');
    const { metrics } = await device.session.send('Performance.getMetrics');
    memories.push((metrics.find(({ name }) => name === 'JSHeapUsedSize')?.value ?? Number.NaN) / 1e6);
  }
  return memories;
}

/** The requests that wait for one another until the first picture is there. Long answers show which do. */
export async function chains(device: Device): Promise<Readonly<Record<string, readonly string[]>>> {
  const conditions = { slowdown: 1, delay: 100 };
  const toBook = await device.open(`/learn/${book}`, conditions);
  const startAtBook = await chainOf(toBook, 0, await shown(toBook, pageOf(1)));
  const page = await device.open('/', conditions);
  const startAtShelf = await chainOf(page, 0, await shown(page, shelf));
  await page.waitForTimeout(aLook);
  const before = await page.evaluate(() => performance.now());
  await tapBook(device, book);
  const tap = await chainOf(page, before, await shown(page, pageOf(1)));
  return { 'start at a book': startAtBook, 'start at the shelf': startAtShelf, 'tap on a book': tap };
}
