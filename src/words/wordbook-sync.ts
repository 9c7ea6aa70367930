import { newTimedId } from '../base/bytes';
import { FormatError, StateError } from '../base/errors';
import { ApiRequestError, type Api } from '../foundation/api';
import { isRefusedForGood, serverMessageOf } from '../foundation/api-errors';
import { bookWordbookState, type BookAnswer, type BookWordbookState, type WordbookWordState } from './word-state';
import { mergeBookWordbookState, mergeServerWordState, type Wordbook, type WordbookSyncStatus } from './wordbook';
import { sentOperation, wordbookSyncResponse, type WordbookOperation, type WordbookSyncResponse } from './wordbook-operation';

export const newWordbookOperationId = (): string => newTimedId('op', 12);

/** A book has another edition now, and it can't be asked which words that has. */
class RevisionPendingError extends Error {}

/** The service means another word by a place than this device. */
class WordMismatchError extends Error {}

type Operations = readonly WordbookOperation[];

/** Talks with the service about changes of kept words. What it hears goes to `change` at once. */
export class WordbookSync {
  readonly #api: Api;
  readonly #change: (edit: (wordbook: Wordbook) => Wordbook) => void;

  constructor(api: Api, change: (edit: (wordbook: Wordbook) => Wordbook) => void) {
    this.#api = api;
    this.#change = change;
  }

  fetchBookWordbookState(bookKey: string): Promise<BookAnswer> {
    return this.#api.get(`/api/v1/learning/books/${encodeURIComponent(bookKey)}/wordbook-state`, bookWordbookState);
  }

  /** Resolves with what must be sent in place of the batch. */
  async send(batch: Operations): Promise<Operations> {
    try {
      return await this.#post(batch);
    } catch (error) {
      if (isRevisionConflict(error)) return this.#followBooks(batch);
      if (!isRefused(error, batch)) throw error;
      // One change that will never be taken must not hold up the others. Left out, its word is what the service says.
      if (batch.length === 1) {
        this.#notify('conflict');
        return [];
      }
      const middle = Math.ceil(batch.length / 2);
      const first = await this.send(batch.slice(0, middle));
      return [...first, ...(await this.send(batch.slice(middle)))];
    }
  }

  async #post(batch: Operations): Promise<Operations> {
    const operations = batch.map(sentOperation);
    const answer = await this.#api.post('/api/v1/learning/wordbook/sync', { operations }, wordbookSyncResponse);
    requireAllAnswered(batch, answer);
    const conflicting = new Set(
      answer.results.flatMap(({ clientOperationId, status }) => (status === 'CONFLICT' ? clientOperationId : [])),
    );
    const notice = conflicting.size > 0 ? 'devicesMerged' : null;
    this.#change((wordbook) => ({ ...mergeServerWordState(wordbook, answer.words), notice }));
    if (!isSameSet(batch.map(keyOf), answer.words.map(keyOf))) throw new WordMismatchError();
    // Of several changes of one word, the last is what the user wants.
    const last = new Map(
      batch.flatMap((operation) => (conflicting.has(operation.clientOperationId) ? [[operation.wordKey, operation]] : [])),
    );
    return [...last.values()].flatMap((operation) => rebaseConflictingOperation(operation, answer.words) ?? []);
  }

  /** Changes of a book that has a new edition go over to that. */
  async #followBooks(batch: Operations): Promise<Operations> {
    const editions = new Map(
      batch.flatMap(({ bookKey, revisionId }) => (bookKey ? [[`${revisionId} ${bookKey}`, { bookKey, revisionId }]] : [])),
    );
    for (const { bookKey, revisionId } of editions.values()) {
      const answer = await this.fetchBookWordbookState(bookKey).catch((cause: unknown) => {
        throw new RevisionPendingError(bookKey, { cause });
      });
      this.#change((wordbook) => mergeBookWordbookState(wordbook, answer));
      if (answer.book.revisionId === revisionId) continue;
      const isOld = (operation: WordbookOperation) => operation.bookKey === bookKey && operation.revisionId === revisionId;
      const lost = batch.filter((operation) => isOld(operation) && placeInEdition(operation, answer.book) === undefined);
      const rebased = rebaseQueueOnBookRevision(batch, revisionId, answer);
      this.#notify(lost.length > 0 ? 'changesRemoved' : null);
      return [...rebased, ...(await this.#removeFromOldEdition(lost))];
    }
    throw new RevisionPendingError();
  }

  /** What was kept from an edition can be removed by its place there, also when the book has lost the word. */
  async #removeFromOldEdition(lost: Operations): Promise<Operations> {
    const left: WordbookOperation[] = [];
    for (const removal of lost.filter(({ inWordbook }) => !inWordbook)) {
      try {
        left.push(...(await this.#post([removal])));
      } catch (error) {
        // It was never kept from there.
        if (!isRevisionConflict(error) && !isRefused(error, [removal])) throw error;
      }
    }
    return left;
  }

  #notify(notice: WordbookSyncStatus | null): void {
    this.#change((wordbook) => ({ ...wordbook, notice }));
  }
}

const keyOf = ({ wordKey }: { readonly wordKey: string }) => wordKey;

function isSameSet(some: readonly string[], others: readonly string[]): boolean {
  const [one, other] = [new Set(some), new Set(others)];
  return one.size === other.size && [...one].every((value) => other.has(value));
}

function requireAllAnswered(batch: Operations, { results }: WordbookSyncResponse): void {
  const ids = results.map(({ clientOperationId }) => clientOperationId);
  const known = results.every(({ status }) => status === 'APPLIED' || status === 'CONFLICT');
  const fits =
    ids.length === batch.length &&
    isSameSet(
      ids,
      batch.map(({ clientOperationId }) => clientOperationId),
    );
  if (!known || !fits) throw new FormatError('生词本同步响应与请求不匹配');
}

/** Another device changed the word, too: the later change holds. Null when there is nothing left to change. */
export function rebaseConflictingOperation(
  operation: WordbookOperation,
  states: readonly WordbookWordState[],
): WordbookOperation | null {
  const state = states.find(({ wordKey }) => wordKey === operation.wordKey);
  if (!state || state.inWordbook === operation.inWordbook) return null;
  if (state.clientUpdatedAt && operation.clientUpdatedAt < state.clientUpdatedAt) return null;
  return { ...operation, clientOperationId: newWordbookOperationId(), expectedVersion: state.version };
}

/** The study item that has this word in the new edition. Words of the text have other places there. */
function placeInEdition({ wordKey, sourceType }: WordbookOperation, { wordKeys }: BookWordbookState): string | undefined {
  return sourceType === 'READER_WORD' ? undefined : [...wordKeys].find(([, taught]) => taught === wordKey)?.[0];
}

/** What was changed in an older edition, for the new one. What that no longer has, or what was changed later elsewhere, is left out. */
export function rebaseQueueOnBookRevision(batch: Operations, revisionId: number, { book, states }: BookAnswer): Operations {
  const versions = new Map(states.map(({ wordKey, version }) => [wordKey, version]));
  const changedAt = new Map(states.map(({ wordKey, clientUpdatedAt }) => [wordKey, clientUpdatedAt]));
  return batch.flatMap((operation) => {
    const { wordKey, clientUpdatedAt } = operation;
    if (operation.bookKey !== book.bookKey || operation.revisionId !== revisionId) return operation;
    const sourceRefId = placeInEdition(operation, book);
    if (sourceRefId === undefined || clientUpdatedAt < (changedAt.get(wordKey) ?? 0)) return [];
    const expectedVersion = versions.get(wordKey) ?? 0;
    versions.set(wordKey, expectedVersion + 1);
    return {
      ...operation,
      clientOperationId: newWordbookOperationId(),
      revisionId: book.revisionId,
      sourceRefId,
      expectedVersion,
    };
  });
}

function isRevisionConflict(error: unknown): boolean {
  return error instanceof ApiRequestError && error.status === 409 && /版本|revision/.test(serverMessageOf(error.body) ?? '');
}

function isRefused(error: unknown, batch: Operations): boolean {
  if (error instanceof WordMismatchError) return true;
  // An answer that can't be read says nothing about the changes.
  if (!(error instanceof ApiRequestError)) return false;
  // The one thing that somebody who is signed in may be forbidden: a word whose proof has lost its worth.
  return isRefusedForGood(error) || (error.status === 403 && batch.some(({ captureToken }) => captureToken !== null));
}

/** What to tell the user when changes could not be sent. */
export function mapWordbookSyncError(error: unknown): WordbookSyncStatus {
  if (error instanceof RevisionPendingError) return 'revisionPending';
  if (error instanceof StateError) return 'devicesBusy';
  return error instanceof ApiRequestError ? 'networkSyncRetry' : 'syncRetry';
}
