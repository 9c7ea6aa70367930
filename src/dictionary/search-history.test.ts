import { expect, test } from 'vitest';
import { testCore } from '../foundation/test-core';
import type { MemoryPlatformOptions } from '../platform/memory-platform';
import { DictionarySearchHistoryStore } from './search-history';

const key = 'fennostrada_dictionary_search_history_v1';

function device(options?: MemoryPlatformOptions) {
  const parts = testCore({}, options);
  const history = new DictionarySearchHistoryStore(parts.core);
  const queries = () => history.entries.get().map(({ query }) => query);
  return { ...parts, history, queries, stored: () => parts.platform.preferences.values.get(key) };
}

const at = (minute: number) => new Date(Date.UTC(2026, 0, 1, 8, minute));

test('the last 20 searches are kept, each once, the newest first', async () => {
  const { history, queries, stored } = device();
  await history.saveDictionarySearchQuery('Apple', at(0));
  for (let minute = 1; minute <= 20; minute += 1) await history.saveDictionarySearchQuery(`word ${minute}`, at(minute));
  expect(queries()).toHaveLength(20);
  expect(queries()).not.toContain('Apple');
  await history.saveDictionarySearchQuery(' WORD 3 ', at(30));
  expect(queries().slice(0, 2)).toEqual(['WORD 3', 'word 20']);
  // By a clock that has been set back.
  await history.saveDictionarySearchQuery('Bear', at(-60));
  expect(queries().slice(0, 3)).toEqual(['Bear', 'WORD 3', 'word 20']);
  expect(device({ preferences: { [key]: stored() ?? '' } }).queries()).toEqual(queries());
  await expect(history.saveDictionarySearchQuery('x'.repeat(101))).rejects.toThrow('length is invalid');
});

test.each([
  [
    'as earlier versions kept it',
    [
      { word: 'cat', timestamp: 1 },
      { word: 'dog', timestamp: 2 },
    ],
    ['dog', 'cat'],
  ],
  ['of a later version', { schemaVersion: 2, entries: [] }, []],
  ['with one broken entry', { schemaVersion: 1, entries: [{ query: 'cat', searchedAt: 'yesterday' }] }, []],
])('a record %s is read or replaced by a new one', async (_, record, expected) => {
  const { history, queries, stored } = device({ preferences: { [key]: JSON.stringify(record) } });
  expect(queries()).toEqual(expected);
  await history.saveDictionarySearchQuery('new');
  expect(stored()).toContain('"schemaVersion":1');
});

test('nothing is kept for the next user', async () => {
  const { history, stored, leave } = device();
  leave();
  await history.saveDictionarySearchQuery('secret');
  expect(stored()).toBeUndefined();
});
