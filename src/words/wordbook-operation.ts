import { FormatError } from '../base/errors';
import {
  anything,
  list,
  looseInteger,
  looseText,
  object,
  objectsIn,
  orFail,
  readUtcTimestamp,
  textIfAny,
  under,
  type Reader,
} from '../base/json';
import { wordbookWordState, type WordbookWordState } from './word-state';
import { parseWordbookSourceType, type WordPlace } from './wordbook-word';

/** A change that the service hasn't taken yet: a word is to be kept, or no longer. */
export interface WordbookOperation extends WordPlace {
  readonly clientOperationId: string;
  /** Proves to the service that its dictionary showed this word to this user. */
  readonly captureToken: string | null;
  readonly wordKey: string;
  readonly inWordbook: boolean;
  /** The version of the word that was changed. */
  readonly expectedVersion: number;
  readonly clientUpdatedAt: Date;
}

/** The change as the service expects it, which finds the word by its place. */
export function sentOperation({ wordKey: _, bookKey, revisionId, captureToken, ...operation }: WordbookOperation): object {
  return {
    ...operation,
    ...(operation.sourceType === 'DICTIONARY' ? {} : { bookKey, revisionId }),
    ...(captureToken === null ? {} : { captureToken }),
  };
}

const storedFields = object({
  clientOperationId: looseText,
  sourceType: (value: unknown) => parseWordbookSourceType(value ?? 'LEARNING_ITEM'),
  bookKey: looseText,
  revisionId: looseInteger,
  sourceRefId: under(['sourceRefId', 'itemId'], looseText),
  captureToken: textIfAny,
  wordKey: looseText,
  inWordbook: (value) => value === true,
  expectedVersion: looseInteger,
  clientUpdatedAt: (value) => {
    const time = readUtcTimestamp(value);
    if (time === null) throw new FormatError('待同步单词状态缺少更新时间');
    return time;
  },
});

/** The change as it is saved on the device. */
export const storedOperation: Reader<WordbookOperation> = storedFields;

export interface WordbookSyncResponse {
  readonly results: readonly { readonly clientOperationId: string; readonly status: string }[];
  /** The state of each word in the request, after the changes. */
  readonly words: readonly WordbookWordState[];
}

/** The list must be there. Entries that aren't objects are left out. */
const objectsOf =
  <T>(item: Reader<T>): Reader<readonly T[]> =>
  (value, path) =>
    objectsIn(item)(list(anything)(value, path), path);

export const wordbookSyncResponse: Reader<WordbookSyncResponse> = orFail(
  object({
    results: objectsOf(object({ clientOperationId: looseText, status: looseText })),
    words: objectsOf(wordbookWordState),
  }),
  '生词本同步响应格式不合法',
);
