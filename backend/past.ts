import { type Book, Library } from './library/library';
import type { PlayedApp } from './played-app';
import { PlayedChild } from './played-child';
import { Exercises } from './practice/exercises';
import { calendarOf, daysAfter } from './statistics/calendar';

const minute = 60_000;

interface Past {
  readonly app: PlayedApp;
  readonly booksFolder: string;
  readonly phone: string;
  readonly days: number;
  readonly setTime: (at: number) => void;
}

/**
 * Lets a child use the app for so many days up to yesterday: a book at a time, in the evening, with days off.
 * It asks the service as the app would, so the account looks like any other.
 */
export async function livePast({ app, booksFolder, phone, days, setTime }: Past): Promise<void> {
  const { books } = new Library(booksFolder);
  const exercises = new Exercises();
  const chance = seeded(Number(phone));
  const today = calendarOf('Asia/Shanghai')(Date.now());
  const eveningOf = (ago: number): number => Date.parse(`${daysAfter(today, -ago)}T18:00:00+08:00`);

  setTime(eveningOf(days));
  const child = await PlayedChild.signedIn(app, phone);
  for (let ago = days; ago >= 1; ago--) {
    let at = eveningOf(ago) + Math.floor(chance() * 90) * minute;
    const wait = (minutes: number): void => setTime((at += minutes * minute));
    const book = books[Math.floor((days - ago) / 9) % books.length];
    if (book && chance() < 0.75) await liveEvening({ child, book, exercises, chance, wait });
  }
}

interface Evening {
  readonly child: PlayedChild;
  readonly book: Book;
  readonly exercises: Exercises;
  readonly chance: () => number;
  readonly wait: (minutes: number) => void;
}

async function liveEvening({ child, book, exercises, chance, wait }: Evening): Promise<void> {
  const upTo = (count: number): number => Math.floor(chance() * (count + 1));
  wait(0);
  const from = new Date().toISOString();
  wait(6 + upTo(6));
  await child.read(book, { aloud: chance() < 0.2, from });
  await child.hear(book, 5 + upTo(60));
  for (let count = upTo(3); count > 0; count--) {
    wait(1);
    await child.lookUp(book, upTo(60));
    if (chance() < 0.6) await child.collect(book, upTo(20), chance() < 0.85);
  }

  // It goes on where it stopped the last time and tries again what was wrong. Later it chooses.
  const all = exercises.of(book).modules.flatMap((module) => module.exercises);
  const solved = await child.solvedIn(book);
  const open = all.filter(({ id }) => !solved.has(id));
  const start = open.length > 0 ? 0 : upTo(all.length - 1);
  for (const exercise of (open.length > 0 ? open : all).slice(start, start + upTo(24))) {
    wait(exercise.solution.by === 'typing' ? 8 : 0.5);
    await child.answer(book, exercise, chance() < 0.75);
  }
}

/** The same numbers every time: an account that looks odd can be made again. */
function seeded(seed: number): () => number {
  let state = seed % 2_147_483_647;
  return () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
}
