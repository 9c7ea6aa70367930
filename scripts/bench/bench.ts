import { rm } from 'node:fs/promises';
import { availableParallelism, loadavg } from 'node:os';
import { App } from '../../e2e/app';
import { BarePages } from './bare-pages';
import { Device, type Conditions } from './device';
import { book, firstForm, longBook, read, scrollBook, scrollShelf, start } from './measures';
import { Samples } from './samples';
import { largeShelf, shelfWithLongBook } from './shelves';

/** A browser that is remote-controlled reads every script a second time, to name the lines that ask for something. */
const asUnwatched = ['--js-flags=--no-enable-lazy-source-positions'];

interface Row {
  readonly label: string;
  readonly name: string;
  /** The measurement of a bare page. The row also says how many times as long the app takes. */
  readonly bare?: string;
  /** Another measurement, shown after this one. */
  readonly also?: string;
  /** Another measurement, shown in brackets. */
  readonly beside?: string;
}

const rows: readonly Row[] = [
  { label: 'first form of a new family', name: 'form', bare: 'bare form' },
  { label: 'first start after a release, to page one of a book', name: 'book release', bare: 'bare book' },
  { label: '… every later one', name: 'book again' },
  { label: '… until it takes taps', name: 'book again taps' },
  { label: '… both without the first screen', name: 'book alone', also: 'book alone taps' },
  { label: 'first start after a release, to the covers of the shelf', name: 'shelf release', bare: 'bare shelf' },
  { label: '… every later one', name: 'shelf again' },
  { label: '… until it takes taps', name: 'shelf again taps' },
  { label: '… both without the first screen', name: 'shelf alone', also: 'shelf alone taps' },
  { label: 'tap on a book, to page one', name: 'tap', bare: 'bare book' },
  { label: 'turn to the next page', name: 'next page', bare: 'bare next page' },
  { label: 'tap on a sentence, to its sound', name: 'sound' },
  { label: 'poor frames of 100, book of 60 pages (by hand)', name: 'book frames', beside: 'bare book frames' },
  { label: 'poor frames of 100, shelf of 1000 books (by hand)', name: 'shelf frames', beside: 'bare shelf frames' },
];

function cell(samples: Samples, { name, bare, also, beside }: Row): string {
  const value = (of: string) => samples.median(of).toFixed(0);
  if (bare) return `${value(name)} (${(samples.median(name) / samples.median(bare)).toFixed(1)}×)`;
  if (also) return `${value(name)}, ${value(also)}`;
  return beside ? `${value(name)} (${value(beside)})` : value(name);
}

/** An app whose shelf holds the books of a folder that was made for it, and a device on which a user is signed in. */
async function withApp(
  books: string,
  book: string,
  work: (device: Device, bare: BarePages, app: App) => Promise<void>,
): Promise<void> {
  const app = await App.start(books, asUnwatched);
  const bare = await BarePages.write(app, book);
  try {
    await work(await Device.from(await app.openSignedIn('/'), app.address), bare, app);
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
  await withApp(await largeShelf(1000), 'book-0', (device, bare) =>
    measure((conditions, samples) => scrollShelf(device, bare, conditions, samples)),
  );
  await withApp(await shelfWithLongBook(book, longBook, 60), book, (device, bare, app) =>
    measure(async (conditions, samples) => {
      await firstForm(app, bare, conditions, samples);
      await start(device, bare, conditions, samples);
      await read(device, samples);
      await scrollBook(device, bare, conditions, samples);
    }),
  );

  const weight = (name: string) => `${normal.median(`${name} script`).toFixed(0)} KB`;
  console.log(`
| milliseconds | this processor | four times slower |
| --- | --- | --- |
${rows.map((row) => `| ${row.label} | ${cell(normal, row)} | ${cell(slow, row)} |`).join('\n')}

Script until page one ${weight('book')}, until the bookshelf ${weight('shelf')}.

Medians of ${runs}, ${delay} ms added to every answer, ${availableParallelism()} processors with a load of ${loadavg()[0]?.toFixed(1)}.
`);
}
