import { afterEach, expect, test, vi } from 'vitest';
import { ApiRequestError } from '../foundation/api';
import { scriptedApi } from '../foundation/scripted-service';
import { memoryPlatform } from '../platform/memory-platform';
import { BookContentService } from './book-content-service';
import { BookshelfService } from './bookshelf-service';
import { ContentLocalePreference } from './content-locale-preference';
import { RecentBooks } from './recent-books';
import { capabilities } from './test-capabilities';

function entry(bookKey: string, locale: unknown) {
  const availableContentLocales = ['zh-Hans', 'en'];
  const described = {
    status: 'AVAILABLE',
    text: `${bookKey} in ${String(locale)}`,
    resolvedContentLocale: locale,
    availableContentLocales,
  };
  return {
    bookKey,
    revisionId: 1,
    contentSha256: 'a'.repeat(64),
    availableContentLocales,
    projectionVersion: 2,
    requestedContentLocale: locale,
    resolvedContentLocale: locale,
    contentAvailable: true,
    title: bookKey,
    level: 'BEGINNER',
    pageCount: 8,
    estimatedDurationSeconds: 60,
    coverUrl: 'https://media.test/cover.webp',
    accessReason: 'FREE',
    cefrLevel: null,
    subtitle: described,
    description: described,
  };
}

async function setUp() {
  const script = {
    catalog: async (locale: unknown): Promise<unknown> => [entry('panda', locale)],
    learning: (): unknown => [],
  };
  const { api, requests } = scriptedApi({
    'GET /api/v2/fennostradas/capabilities': () => capabilities,
    'GET /api/v1/learning/books': () => script.learning(),
    'GET /api/v2/fennostradas': ({ query }) => script.catalog(query.get('contentLocale')),
  });
  const { loadPreferences } = memoryPlatform();
  const preference = new ContentLocalePreference(loadPreferences, () => 'zh');
  await preference.loadTeachingLanguage();
  const records = await loadPreferences();
  const recentBooks = new RecentBooks(records);
  const bookshelf = new BookshelfService({
    api,
    content: new BookContentService({ api, records, reachable: (address) => address }, preference),
    recentBooks,
    fetchPicture: () => undefined,
  });
  const shown = () => bookshelf.books.state.get().content?.map(({ description }) => description) ?? null;
  return { script, requests, preference, recentBooks, bookshelf, shown };
}

afterEach(() => void vi.useRealTimers());

const offline = () => Promise.reject(new Error('offline'));

test('books stand on the shelf although the badges of the child cannot be loaded', async () => {
  const { script, bookshelf, shown } = await setUp();
  script.learning = () => [{ bookKey: 'panda', revisionId: 1, badgeCount: -1, lastLearnedAt: '2026-01-01T00:00:00Z' }];
  await bookshelf.loadBookshelf();
  expect(shown()).toEqual(['panda in zh-Hans']);
  expect(bookshelf.learning.state.get()).toMatchObject({ content: null, failure: { name: 'FormatError' }, loading: false });
});

test('books that are there stay when the service is gone, but not in a language that was changed', async () => {
  const { script, preference, bookshelf, shown } = await setUp();
  await bookshelf.loadBookshelf();
  script.catalog = offline;
  await bookshelf.loadBookshelf();
  expect(shown()).toEqual(['panda in zh-Hans']);
  expect(bookshelf.books.state.get().failure).toBeInstanceOf(ApiRequestError);
  await preference.selectTeachingLanguage('en');
  await bookshelf.loadBookshelf();
  expect(shown()).toBeNull();
});

test('the shelf stays while a book is opened in another language or has a new edition, and shows that when the child is back', async () => {
  const { script, preference, bookshelf, shown, requests } = await setUp();
  bookshelf.books.follow();
  await bookshelf.loadBookshelf();
  const [book] = bookshelf.books.state.get().content ?? [];
  if (!book) throw new Error('The shelf has a book');
  preference.chooseBookContentLocale(book.availability, 'en');
  const identity = {
    revisionNumber: 1,
    requestedContentLocale: 'en',
    resolvedContentLocale: 'en',
    projectionVersion: 2,
  } as const;
  preference.recordContentIdentity({ ...book.availability, ...identity });
  const edition = { ...entry('panda', 'zh-Hans'), revisionId: 2 };
  expect(() => preference.recordContentIdentity({ ...edition, ...identity })).toThrow('no longer wanted');
  const asked = () => requests.filter(({ path }) => path === '/api/v2/fennostradas').length;
  expect([asked(), shown()]).toEqual([1, ['panda in zh-Hans']]);
  script.catalog = async () => [edition];
  await bookshelf.lookAgain();
  await bookshelf.lookAgain();
  expect([asked(), bookshelf.books.state.get().content?.[0]?.revisionId]).toEqual([2, 2]);
});

test('a language changed while the books load brings them in the new one, without showing a failure', async () => {
  const { script, preference, bookshelf, shown } = await setUp();
  const failures: unknown[] = [];
  bookshelf.books.state.subscribe(() => failures.push(bookshelf.books.state.get().failure));
  script.catalog = async (locale) => {
    if (locale === 'zh-Hans') await preference.selectTeachingLanguage('en');
    return [entry('panda', locale)];
  };
  await bookshelf.loadBookshelf();
  await expect.poll(shown).toEqual(['panda in en']);
  expect(failures.every((failure) => failure === null)).toBe(true);
});

test('coming back from a book shows it among the recent ones, and asks for other books only after a while', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { requests, recentBooks, bookshelf } = await setUp();
  const asked = () => requests.filter(({ path }) => path === '/api/v2/fennostradas').length;
  // The start of the app, and the page that joins it.
  await Promise.all([bookshelf.loadBookshelf(), bookshelf.lookAgain()]);
  await recentBooks.recordRecentBookVisit('panda');
  await bookshelf.lookAgain();
  expect(bookshelf.recentVisits.state.get().content).toMatchObject([{ bookKey: 'panda' }]);
  expect(asked()).toBe(1);
  vi.advanceTimersByTime(539_000);
  await bookshelf.lookAgain();
  expect(asked()).toBe(1);
  vi.advanceTimersByTime(1_000);
  await bookshelf.lookAgain();
  expect(asked()).toBe(2);
  // A reload gets new books, also while the page looks for news.
  await Promise.all([bookshelf.lookAgain(), bookshelf.loadBookshelf()]);
  expect(asked()).toBe(3);
});
