import { rm } from 'node:fs/promises';
import { availableParallelism, loadavg } from 'node:os';
import type { Page } from 'playwright-core';
import { App } from '../../e2e/app';
import { BarePages } from './bare-pages';
import { Device, type Conditions } from './device';
import { memoryOf, type Memory } from './memory';
import { chainOf, weightOf } from './requests';
import { Samples } from './samples';
import { largeShelf, shelfWithLongBook } from './shelves';

const book = 'who-ate-my-noodles';
const longBook = 'sixty-pages';
const pageOf = (number: number) => `[data-page="${number}"]`;
const shelf = '[data-level]';

/** A browser that is remote-controlled reads every script a second time, to name the lines that ask for something. */
const asUnwatched = ['--js-flags=--no-enable-lazy-source-positions'];

/** Time for a child to look before it taps, and for the app to prepare. */
const aLook = 1_500;

const shown = (page: Page, place: string) => page.evaluate((wanted) => window.watch.shown(wanted), place);
const tappedAt = (page: Page) => page.evaluate(() => window.watch.tappedAt);
const tapBook = (device: Device, key: string) => device.tap(`${shelf} [data-testid="book-title-${key}"]`);

/** From nothing to a book and to the shelf, each beside its bare page; then on from the shelf as a child would go. */
async function visit(device: Device, bare: BarePages, conditions: Conditions, samples: Samples): Promise<void> {
  for (const [name, path, place] of [
    ['bare book', bare.book, pageOf(1)],
    ['book', `/learn/${book}`, pageOf(1)],
    ['bare shelf', bare.shelf, shelf],
    ['shelf', '/', shelf],
  ] as const) {
    const page = await device.open(path, conditions);
    const at = await shown(page, place);
    samples.add(name, at);
    samples.add(`${name} script`, await weightOf(page, at, /\.js$/));
    samples.add(`${name} media`, await weightOf(page, at, /^\/media\//));
  }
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

async function turnTo(page: Page, number: number): Promise<number> {
  const before = await page.evaluate((wanted) => window.watch.turnTo(wanted), pageOf(number));
  return (await shown(page, pageOf(number))) - before;
}

async function soundOf(device: Device, number: number): Promise<number> {
  const heard = device.page.evaluate(() => window.watch.sounding());
  await device.tap(`${pageOf(number)} [data-sentence]`);
  return (await heard) - (await tappedAt(device.page));
}

/** Frames out of a hundred that were lost, or showed a place without its picture, while somebody scrolls on and on. */
async function scroll(device: Device, path: string, each: string, conditions: Conditions): Promise<number> {
  const page = await device.open(path, conditions);
  await shown(page, each);
  await page.waitForTimeout(aLook);
  await page.evaluate((wanted) => window.watch.frames(wanted), each);
  await device.session.send('Input.synthesizeScrollGesture', { x: 180, y: 500, yDistance: -12_000, speed: 3_000 });
  const { poor, all } = await page.evaluate((wanted) => window.watch.frames(wanted), each);
  return (poor / all) * 100;
}

/** What the app holds each time somebody has read all pages and gone back to the shelf. */
async function memoryOfReadings(device: Device, times: number): Promise<readonly Memory[]> {
  const page = await device.open('/', { slowdown: 1, delay: 0 });
  const memories: Memory[] = [];
  for (let reading = 0; reading < times; reading += 1) {
    await shown(page, shelf);
    await tapBook(device, longBook);
    await shown(page, pageOf(1));
    await page.waitForTimeout(aLook);
    for (let number = 2; number <= 60; number += 1) await turnTo(page, number);
    await page.getByRole('button', { name: 'Back' }).click();
    await shown(page, shelf);
    await page.waitForTimeout(aLook);
    memories.push(await memoryOf(device));
  }
  return memories;
}

/** The requests that wait for one another: long answers show which. */
async function chains(device: Device): Promise<Readonly<Record<string, readonly string[]>>> {
  const conditions = { slowdown: 1, delay: 100 };
  const picture = /^\/media\/.*\.webp$/;
  const toBook = await device.open(`/learn/${book}`, conditions);
  const atBook = await chainOf(toBook, 0, await shown(toBook, pageOf(1)), picture);
  const page = await device.open('/', conditions);
  const atShelf = await chainOf(page, 0, await shown(page, shelf), picture);
  await page.waitForTimeout(aLook);
  const before = await page.evaluate(() => performance.now());
  await tapBook(device, book);
  const fromShelf = await chainOf(page, before, await shown(page, pageOf(1)), picture);
  return { 'a book’s address': atBook, 'the bookshelf': atShelf, 'a tap on a book': fromShelf };
}

interface Row {
  readonly label: string;
  readonly name: string;
  readonly bare?: string;
}

const rows: readonly Row[] = [
  { label: 'Start at a book’s address, to page one', name: 'book', bare: 'bare book' },
  { label: 'Start at the bookshelf, to its covers', name: 'shelf', bare: 'bare shelf' },
  { label: 'Tap on a book, to page one', name: 'tap', bare: 'bare book' },
  { label: 'Turn to the next page', name: 'next page' },
  { label: 'Turn to a page further on', name: 'far page' },
  { label: 'Tap on a sentence, to its sound', name: 'sound' },
  { label: '… when the page has just been turned', name: 'new sound' },
  { label: 'Poor frames of 100, book of 60 pages', name: 'book frames' },
  { label: 'Poor frames of 100, shelf of 1000 books', name: 'shelf frames' },
];

function cells(samples: Samples, { name, bare }: Row): string {
  const value = samples.median(name);
  const beside = bare === undefined ? '' : samples.median(bare);
  const ratio = beside === '' ? '' : `${(value / beside).toFixed(1)}×`;
  return [value.toFixed(0), beside === '' ? '' : beside.toFixed(0), ratio].map((cell) => cell.padStart(7)).join('');
}

/** An app whose shelf holds the books of a folder that was made for it, and a device on which somebody is signed in. */
async function withApp<T>(books: string, work: (app: App, device: Device) => Promise<T>): Promise<T> {
  const app = await App.start(books, asUnwatched);
  try {
    return await work(app, await Device.from(await app.openSignedIn('/'), app.address));
  } finally {
    await app.stop();
    await rm(books, { recursive: true, force: true });
  }
}

export async function bench(runs: number, delay: number): Promise<void> {
  const normal = new Samples();
  const slow = new Samples();
  const measure = async (once: (conditions: Conditions, samples: Samples) => Promise<void>) => {
    for (let run = 0; run < runs; run += 1) await once({ slowdown: 1, delay }, normal);
    for (let run = 0; run < runs; run += 1) await once({ slowdown: 4, delay }, slow);
  };

  await withApp(await largeShelf(book, 1000), (_, device) =>
    measure(async (conditions, samples) => samples.add('shelf frames', await scroll(device, '/', `${shelf} > div > *`, conditions))),
  );
  const [waiting, memories] = await withApp(await shelfWithLongBook(book, longBook, 60), async (app, device) => {
    const bare = await BarePages.write(app, book);
    try {
      await measure(async (conditions, samples) => {
        await visit(device, bare, conditions, samples);
        samples.add('book frames', await scroll(device, `/learn/${longBook}`, '[data-page]', conditions));
      });
    } finally {
      await bare.remove();
    }
    return [await chains(device), await memoryOfReadings(device, 3)] as const;
  });

  const amounts = (of: (memory: Memory) => number) => memories.map((memory) => of(memory).toFixed(0)).join(', ');
  const kilobytes = (name: string) => `${normal.median(name).toFixed(0)} KB`;
  console.log(`
Median of ${runs}, with ${delay} ms added to every answer, on ${availableParallelism()} processors with a load of ${loadavg()[0]?.toFixed(0)}

${'Milliseconds, beside a bare page'.padEnd(42)}${'this processor'.padStart(21)}${'four times slower'.padStart(23)}
${rows.map((row) => `${row.label.padEnd(42)}${cells(normal, row)}  ${cells(slow, row)}`).join('\n')}

Script sent until page one ${kilobytes('book script')}, until the bookshelf ${kilobytes('shelf script')}
Pictures and recordings until page one ${kilobytes('book media')}, until the bookshelf ${kilobytes('shelf media')}
Memory after one, two, three readings of 60 pages: ${amounts(({ script }) => script)} MB of script, ${amounts((memory) => memory.process)} MB in all
Requests that wait for one another
${Object.entries(waiting).map(([name, chain]) => `  ${name.padEnd(18)}${chain.join(' › ')}`).join('\n')}
`);
}
