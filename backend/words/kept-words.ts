import type { Explained, WordSource } from '../library/book-source';
import type { User } from '../server/sessions';
import type { Table } from '../server/store';
import type { Place } from './meant-here';

/**
 * Whether a word is collected. The version counts its changes, so that devices notice each other's. A removed
 * word stays with its version: forgotten, it would come back from a device that was offline.
 */
export interface WordState {
  readonly wordKey: string;
  readonly inWordbook: boolean;
  readonly clientUpdatedAt: string | null;
  readonly version: number;
  /** Missing on words that were never in the wordbook. */
  readonly addedAt?: string;
}

/** How the app names the place that a word comes from. */
export interface SourceRef {
  readonly sourceType: 'LEARNING_ITEM' | 'READER_WORD' | 'DICTIONARY';
  /** No book for a word from the dictionary. */
  readonly bookKey: string | null;
  readonly revisionId: number | null;
  readonly sourceRefId: string;
}

/** That place with all that the wordbook shows of it, kept as it was: the book may have lost the word since. */
export interface KeptSource extends SourceRef {
  readonly wordKey: string;
  readonly title: string | null;
  readonly contentSha256: string | null;
  readonly formInStory: string | null;
  readonly sentence: { readonly place: Place; readonly explained: Explained; readonly shown: string } | null;
  readonly example: { readonly text: string; readonly explained: Explained; readonly shown: string } | null;
  /** What the book itself says about the word. */
  readonly item: Pick<WordSource, 'word' | 'phonetic' | 'partOfSpeech' | 'meaning'> | null;
}

export const wordsOf = (user: User): Table<WordState> => user.table('words');

export const stateOf = (user: User, wordKey: string): WordState =>
  wordsOf(user).get(wordKey) ?? { wordKey, inWordbook: false, clientUpdatedAt: null, version: 0 };

export const sourcesOf = (user: User): Table<KeptSource> => user.table('word-sources');

export const nameOfSource = ({ sourceType, bookKey, revisionId, sourceRefId }: SourceRef): string =>
  [sourceType, bookKey ?? '', revisionId ?? '', sourceRefId].join(' ');

/** A removal that is taken back this soon leaves the word at its old place in the list. */
const millisecondsToUndo = 15_000;

export function changedState(before: WordState, inWordbook: boolean, clientUpdatedAt: string): WordState {
  const { wordKey, version, addedAt } = before;
  const isUndone =
    !before.inWordbook &&
    addedAt !== undefined &&
    Date.parse(clientUpdatedAt) - Date.parse(before.clientUpdatedAt ?? '') < millisecondsToUndo;
  return {
    wordKey,
    inWordbook,
    clientUpdatedAt,
    version: version + 1,
    ...(inWordbook && !isUndone ? { addedAt: clientUpdatedAt } : addedAt === undefined ? {} : { addedAt }),
  };
}
