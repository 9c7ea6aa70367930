import { Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, Refusal } from '../server/answers';
import { bodyOf, type Check, count, flag, id, instant, list, object, oneOf, orNull, text, textLike } from '../server/checks';
import { wordChangesOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { changedState, nameOfSource, sourcesOf, stateOf, type WordState, wordsOf } from './kept-words';
import { sourceOf } from './word-sources';

const operation = object({
  clientOperationId: textLike(/^op:\d+:[0-9a-f]{24}$/),
  sourceType: oneOf('LEARNING_ITEM', 'READER_WORD', 'DICTIONARY'),
  bookKey: orNull(text),
  revisionId: orNull(id),
  sourceRefId: text,
  captureToken: orNull(text),
  inWordbook: flag,
  expectedVersion: count,
  clientUpdatedAt: instant,
});

/** Words of the dictionary have no book, all others need theirs. */
const change: Check<ReturnType<typeof operation>> = (value, field) => {
  const read = operation(value, field);
  if (read.sourceType === 'DICTIONARY') return { ...read, bookKey: null, revisionId: null };
  return { ...read, bookKey: text(read.bookKey, `${field}.bookKey`), revisionId: id(read.revisionId, `${field}.revisionId`) };
};

const changes = object({ operations: list(change, { atLeast: 1, atMost: 100 }) });

/** What the app reads of a word's state. */
const seen = ({ wordKey, inWordbook, clientUpdatedAt, version }: WordState): WordState => ({
  wordKey,
  inWordbook,
  clientUpdatedAt,
  version,
});

/** The words that a child collects, on all devices. */
export function wordbookSync(backend: Backend): Hono {
  const { library, sessions } = backend;
  return new Hono()
    .get('/api/v1/learning/books/:bookKey/wordbook-state', sessions.signedIn, (c) => {
      const { key, revisionId, studyItems } = library.get(c.req.param('bookKey'));
      const words = studyItems.flatMap((item) =>
        item.section === 'word' ? [{ sourceRefId: item.id, ...seen(stateOf(c.var.user, item.wordKey)) }] : [],
      );
      return answer(c, { bookKey: key, revisionId, words });
    })
    .post('/api/v1/learning/wordbook/sync', sessions.signedIn, async (c) => {
      const { user } = c.var;
      const { operations } = await bodyOf(c, changes);
      if (new Set(operations.map(({ clientOperationId }) => clientOperationId)).size < operations.length) {
        throw new Refusal(400, 'WORDBOOK_OPERATION_REPEATED', {
          zh: '同一批修改中有重复的编号',
          en: 'Two changes of one request have the same number',
        });
      }
      // All places are found before anything changes: a request is carried out whole or not at all.
      const batch = operations.map((asked) => ({ asked, source: sourceOf(backend, user, asked) }));
      const conflicting = new Set<string>();
      const results = batch.map(({ asked, source }) => {
        const result = carryOut(user, asked, source, conflicting.has(source.wordKey));
        if (result.status === 'CONFLICT') conflicting.add(source.wordKey);
        return result;
      });
      const wordKeys = new Set(batch.map(({ source }) => source.wordKey));
      return answer(c, { results, words: Array.from(wordKeys, (wordKey) => seen(stateOf(user, wordKey))) });
    });
}

interface Result {
  readonly clientOperationId: string;
  readonly status: string;
  readonly serverVersion: number;
  readonly duplicate: boolean;
}

/** `misled`: it builds on a change that was a conflict. That its version fits by chance must not let it win over a later one. */
function carryOut(user: User, asked: ReturnType<typeof operation>, source: ReturnType<typeof sourceOf>, misled: boolean): Result {
  const { clientOperationId, inWordbook, expectedVersion, clientUpdatedAt } = asked;
  const { wordKey, bookKey, revisionId, sourceType, sourceRefId } = source;
  const before = stateOf(user, wordKey);
  const carried = wordChangesOf(user).get(clientOperationId);
  const result = (status: string): Result => ({
    clientOperationId,
    status,
    serverVersion: stateOf(user, wordKey).version,
    duplicate: carried !== undefined,
  });
  // A repeated change was sent again because its answer got lost. A number that was used for another one is a conflict.
  if (carried) return result(carried.wordKey === wordKey && carried.inWordbook === inWordbook ? carried.status : 'CONFLICT');

  // Two devices that want the same agree. The later wish counts, or an older one from a third device could undo it.
  const agrees = inWordbook === before.inWordbook && Date.parse(clientUpdatedAt) > Date.parse(before.clientUpdatedAt ?? '');
  const status = (expectedVersion === before.version && !misled) || agrees ? 'APPLIED' : 'CONFLICT';
  wordChangesOf(user).set(clientOperationId, {
    wordKey,
    bookKey,
    revisionId,
    sourceType,
    sourceRefId,
    inWordbook,
    occurredAt: clientUpdatedAt,
    arrivedAt: new Date().toISOString(),
    status,
  });
  if (status === 'APPLIED') {
    wordsOf(user).set(wordKey, changedState(before, inWordbook, clientUpdatedAt));
    if (!sourcesOf(user).has(nameOfSource(source))) sourcesOf(user).set(nameOfSource(source), source);
  }
  return result(status);
}
