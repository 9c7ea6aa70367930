import { expect, test } from 'vitest';
import { MemoryPreferences } from '../platform/memory-platform';
import { RecentBooks } from './recent-books';

const key = 'fennostrada_recent_books_v1';

test('the last three books are kept, each once, the newest first', async () => {
  const recent = new RecentBooks(new MemoryPreferences());
  for (const [hour, book] of ['d', 'a', 'b', 'a', 'c', 'b', 'b'].entries()) {
    await recent.recordRecentBookVisit(book, new Date(Date.UTC(2026, 0, 1, hour)));
  }
  const books = async () => (await recent.loadRecentBookVisits()).map(({ bookKey }) => bookKey);
  expect(await books()).toEqual(['b', 'c', 'a']);
  // By a clock that has been set back.
  for (const book of ['d', 'e']) await recent.recordRecentBookVisit(book, new Date(Date.UTC(2025, 0, 1)));
  expect(await books()).toEqual(['e', 'd', 'b']);
});

test.each(['{', '{"schemaVersion":2,"visits":[]}', '{"schemaVersion":1,"visits":[{"bookKey":"a","visitedAt":"never"}]}'])(
  'a record that reads %s is removed, and the next visit starts a new one',
  async (stored) => {
    const records = new MemoryPreferences({ [key]: stored });
    const recent = new RecentBooks(records);
    expect(await recent.loadRecentBookVisits()).toEqual([]);
    expect(records.get(key)).toBeUndefined();
    await recent.recordRecentBookVisit('a');
    expect(await recent.loadRecentBookVisits()).toHaveLength(1);
  },
);
