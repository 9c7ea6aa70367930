import { expect, test } from 'vitest';
import { scriptedApi } from '../foundation/scripted-service';
import { pendingChangesOf, WordbookStore } from './wordbook-store';

const answer = {
  bookKey: 'panda',
  revisionId: 3,
  words: [
    { sourceRefId: 'word_001', wordKey: 'noodle', inWordbook: true, clientUpdatedAt: '2026-01-01T08:00:00Z', version: 2 },
    'noise',
  ],
};

test('what was known of a book still serves when the service is out of reach', async () => {
  let online = false;
  const { api } = scriptedApi({
    '*': () => {
      if (!online) throw new Error('offline');
      return answer;
    },
  });
  const store = new WordbookStore(api);
  await expect(store.refreshBookWordbookState('panda')).rejects.toThrow();
  online = true;
  await store.refreshBookWordbookState('panda');
  expect(store.findWordStateEntry('panda')?.entries.get('word_001')).toMatchObject({
    wordKey: 'noodle',
    inWordbook: true,
    version: 2,
  });
  online = false;
  expect(await store.refreshBookWordbookState('panda')).toMatchObject({ revisionId: 3 });
  expect(store.wordbook.get().notice).toBe('localReconcile');
});

test('changes of a word count for every book that has it', () => {
  const entry = { sourceRefId: 'word_001', wordKey: 'noodle', inWordbook: false, clientUpdatedAt: null, version: 0 };
  const books = new Map([['panda', { bookKey: 'panda', revisionId: 3, entries: new Map([['word_001', entry]]) }]]);
  const queue = [
    { bookKey: 'panda', wordKey: 'bowl' },
    { bookKey: 'fox', wordKey: 'noodle' },
    { bookKey: '', wordKey: 'moon' },
  ];
  expect(pendingChangesOf({ books, queue, notice: null }, 'panda')).toBe(2);
  expect(pendingChangesOf({ books, queue, notice: null }, 'owl')).toBe(0);
});
