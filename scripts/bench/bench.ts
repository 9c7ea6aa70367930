import { rm } from 'node:fs/promises';
import { availableParallelism, loadavg } from 'node:os';
import { App } from '../../e2e/app';
import { BarePages } from './bare-pages';
import { Device, type Conditions } from './device';
import { book, chains, longBook, memoryOfReadings, read, scrollBook, scrollShelf, start } from './measures';
import { Samples } from './samples';
import { largeShelf, shelfWithLongBook } from './shelves';

/** A browser that is remote-controlled reads every script a second time, to name the lines that ask for something. */
const asUnwatched = ['--js-flags=--no-enable-lazy-source-positions'];

interface Row {
  readonly label: string;
  readonly name: string;
  readonly bare?: string;
}

const rows: readonly Row[] = [
  { label: 'Start at a book’s address, to page one', name: 'book', bare: 'bare book' },
  { label: '… from then until the app takes taps', name: 'book taps' },
  { label: '… on a device that never showed it', name: 'new book', bare: 'bare book' },
  { label: 'Start at the bookshelf, to its covers', name: 'shelf', bare: 'bare shelf' },
  { label: '… from then until the app takes taps', name: 'shelf taps' },
  { label: '… on a device that never showed it', name: 'new shelf', bare: 'bare shelf' },
  { label: 'Tap on a book, to page one', name: 'tap', bare: 'bare book' },
  { label: 'Turn to the next page', name: 'next page', bare: 'bare next page' },
  { label: 'Turn to a page further on', name: 'far page' },
  { label: 'Tap on a sentence, to its sound', name: 'sound' },
  { label: '… on a page that was just turned to', name: 'new sound' },
  { label: 'Poor frames of 100, book of 60 pages', name: 'book frames', bare: 'bare book frames' },
  { label: 'Poor frames of 100, shelf of 1000 books', name: 'shelf frames', bare: 'bare shelf frames' },
];

function cells(samples: Samples, { name, bare }: Row): string {
  const value = samples.median(name);
  const beside = bare === undefined ? Number.NaN : samples.median(bare);
  const found =
    bare === undefined
      ? [value.toFixed(0), '', '']
      : [value.toFixed(0), beside.toFixed(0), beside > 0 ? `${(value / beside).toFixed(1)}×` : ''];
  return found.map((cell) => cell.padStart(7)).join('');
}

/** An app whose shelf holds the books of a folder that was made for it, and a device on which somebody is signed in. */
async function withApp<T>(books: string, book: string, work: (device: Device, bare: BarePages) => Promise<T>): Promise<T> {
  const app = await App.start(books, asUnwatched);
  const bare = await BarePages.write(app, book);
  try {
    return await work(await Device.from(await app.openSignedIn('/'), app.address), bare);
  } finally {
    await bare.remove();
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

  console.log('Measuring, which takes some minutes …');
  await withApp(await largeShelf(book, 1000), 'book-0', (device, bare) =>
    measure((conditions, samples) => scrollShelf(device, bare, conditions, samples)),
  );
  const [waiting, memories] = await withApp(await shelfWithLongBook(book, longBook, 60), book, async (device, bare) => {
    await measure(async (conditions, samples) => {
      await start(device, bare, conditions, samples);
      await read(device, samples);
      await scrollBook(device, bare, conditions, samples);
    });
    return [await chains(device), await memoryOfReadings(device, 3)] as const;
  });

  const kilobytes = (name: string) => `${normal.median(name).toFixed(0)} KB`;
  const questions = (name: string) => normal.median(`${name} questions`).toFixed(0);
  console.log(`
Median of ${runs}, ${delay} ms added to every answer, ${availableParallelism()} processors with a load of ${loadavg()[0]?.toFixed(1)}

${'Milliseconds, beside a page written by hand'.padEnd(42)}${'this processor'.padStart(21)}${'four times slower'.padStart(23)}
${rows.map((row) => `${row.label.padEnd(42)}${cells(normal, row)}  ${cells(slow, row)}`).join('\n')}
(lost, or with a place that lacks its picture)

Script until page one ${kilobytes('new book script')}, until the bookshelf ${kilobytes('new shelf script')}
Pictures and sound until page one ${kilobytes('new book media')}, until the bookshelf ${kilobytes('new shelf media')}
Questions of the browser, whether the app may call a service of another origin, until page one ${questions('new book')}, until the bookshelf ${questions('new shelf')}
Memory after each of three readings of 60 pages: ${memories.map((memory) => memory.toFixed(1)).join(', ')} MB
Requests that wait for one another
${Object.entries(waiting)
  .map(([name, chain]) => `  ${name}: ${chain.join(' › ')}`)
  .join('\n')}
`);
}
