import { Hono } from 'hono';
import { answer, notFound, revisionChanged } from '../server/answers';
import type { Backend } from '../server/backend';
import { bodyOf, count, flag, id, instant, list, object, oneOf, text, textLike } from '../server/checks';
import { wordChangesOf } from '../activity/learning-records';
import type { User } from '../server/sessions';
import type { Table } from '../server/store';

/** Whether a word is collected. The version counts its changes, so that devices notice each other's. */
export interface WordState {
  readonly wordKey: string;
  readonly inWordbook: boolean;
  readonly clientUpdatedAt: string | null;
  readonly version: number;
}

const operations = object({
  operations: list(
    object({
      clientOperationId: textLike(/^op:\d+:[0-9a-f]{24}$/),
      bookKey: text,
      revisionId: id,
      sourceType: oneOf('LEARNING_ITEM'),
      sourceRefId: text,
      inWordbook: flag,
      expectedVersion: count,
      clientUpdatedAt: instant,
    }),
    { atLeast: 1, atMost: 100 },
  ),
});

const wordsOf = (user: User): Table<WordState> => user.table('words');

const stateOf = (user: User, wordKey: string): WordState =>
  wordsOf(user).get(wordKey) ?? { wordKey, inWordbook: false, clientUpdatedAt: null, version: 0 };

/** The words that a child collects. */
export function wordbook({ library, sessions: { signedIn } }: Backend): Hono {
  return new Hono()
    .get('/api/v1/learning/books/:bookKey/wordbook-state', signedIn, (c) => {
      const { key, revisionId, studyItems } = library.get(c.req.param('bookKey'));
      const words = studyItems.flatMap((item) =>
        item.section === 'word' ? [{ sourceRefId: item.id, ...stateOf(c.var.user, item.wordKey) }] : [],
      );
      return answer(c, { bookKey: key, revisionId, words });
    })
    .post('/api/v1/learning/wordbook/sync', signedIn, async (c) => {
      const { user } = c.var;
      const batch = (await bodyOf(c, operations)).operations.map((operation) => {
        const book = library.get(operation.bookKey);
        if (book.revisionId !== operation.revisionId) throw revisionChanged();
        const item = book.studyItems.find((candidate) => candidate.id === operation.sourceRefId);
        if (item?.section !== 'word') throw notFound();
        return { ...operation, wordKey: item.wordKey };
      });

      const changes = wordChangesOf(user);
      const results = batch.map(({ clientOperationId, expectedVersion, clientUpdatedAt, ...change }) => {
        const before = changes.get(clientOperationId);
        const { wordKey, inWordbook } = change;
        const { version } = stateOf(user, wordKey);
        const status = before?.status ?? (expectedVersion === version ? 'APPLIED' : 'CONFLICT');
        if (!before) {
          changes.set(clientOperationId, { ...change, occurredAt: clientUpdatedAt, status });
          if (status === 'APPLIED') wordsOf(user).set(wordKey, { wordKey, inWordbook, clientUpdatedAt, version: version + 1 });
        }
        return { clientOperationId, status, serverVersion: stateOf(user, wordKey).version, duplicate: before !== undefined };
      });
      const wordKeys = new Set(batch.map(({ wordKey }) => wordKey));
      return answer(c, { results, words: Array.from(wordKeys, (wordKey) => stateOf(user, wordKey)) });
    });
}
