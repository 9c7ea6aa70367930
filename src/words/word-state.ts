import { FormatError } from '../base/errors';
import { anyObject, isJsonObject, looseInteger, looseText, object, readUtcTimestamp, under, type Reader } from '../base/json';

/** Whether a word is kept. The version counts the changes of the word: by it, a device notices that another one changed it. */
export interface WordbookWordState {
  readonly wordKey: string;
  readonly inWordbook: boolean;
  readonly clientUpdatedAt: Date | null;
  readonly version: number;
}

/** Which words of one edition of a book can be kept: the names of its study items, each with its word. */
export interface BookWordbookState {
  readonly bookKey: string;
  readonly revisionId: number;
  readonly wordKeys: ReadonlyMap<string, string>;
}

const stateFields = {
  wordKey: looseText,
  inWordbook: (value: unknown) => value === true,
  clientUpdatedAt: readUtcTimestamp,
  version: looseInteger,
};

export const wordbookWordState: Reader<WordbookWordState> = object(stateFields);

const book = object({ bookKey: looseText, revisionId: looseInteger });
const entry = object({ sourceRefId: under(['sourceRefId', 'itemId'], looseText), ...stateFields });

/** The words of a book, and how each stands. */
export interface BookAnswer {
  readonly book: BookWordbookState;
  readonly states: readonly WordbookWordState[];
}

export const bookWordbookState: Reader<BookAnswer> = (value) => {
  const { words } = anyObject(value);
  const entries = (Array.isArray(words) ? words.filter(isJsonObject) : []).map((word) => entry(word));
  if (entries.some(({ sourceRefId, wordKey }) => !sourceRefId || !wordKey)) throw new FormatError('生词本状态缺少标识');
  return {
    book: { ...book(value), wordKeys: new Map(entries.map(({ sourceRefId, wordKey }) => [sourceRefId, wordKey])) },
    states: entries.map(({ sourceRefId: _, ...state }) => state),
  };
};
