import { FormatError } from '../base/errors';
import { anyObject, isJsonObject, looseInteger, looseText, object, under, type Reader } from '../base/json';

/** Whether a word is collected. The version counts its changes, so that devices notice each other's. */
export interface WordbookWordState {
  readonly wordKey: string;
  readonly inWordbook: boolean;
  readonly clientUpdatedAt: Date | null;
  readonly version: number;
}

/** A word of a book that can be collected, under the name that it has there. */
export interface BookWordbookEntry extends WordbookWordState {
  readonly sourceRefId: string;
}

/** What of one edition of a book can be collected, and what is. */
export interface BookWordbookState {
  readonly bookKey: string;
  readonly revisionId: number;
  readonly entries: ReadonlyMap<string, BookWordbookEntry>;
}

const time: Reader<Date | null> = (value) => {
  const read = new Date(looseText(value));
  return Number.isNaN(read.getTime()) ? null : read;
};

const entry = object({
  sourceRefId: under(['sourceRefId', 'itemId'], looseText),
  wordKey: looseText,
  inWordbook: (value) => value === true,
  clientUpdatedAt: time,
  version: looseInteger,
});

const book = object({ bookKey: looseText, revisionId: looseInteger });

export const bookWordbookState: Reader<BookWordbookState> = (value) => {
  const { words } = anyObject(value);
  const entries = (Array.isArray(words) ? words.filter(isJsonObject) : []).map((word) => entry(word));
  if (entries.some(({ sourceRefId, wordKey }) => !sourceRefId || !wordKey)) throw new FormatError('生词本状态缺少标识');
  return { ...book(value), entries: new Map(entries.map((word) => [word.sourceRefId, word])) };
};
