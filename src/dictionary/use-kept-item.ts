import { useStore } from '../ui/use-store';
import { useWordChange } from '../words/use-word-change';
import type { WordbookStore } from '../words/wordbook-store';
import type { DictionarySearchItem } from './dictionary-service';
import { isItemInWordbook, keepItem } from './keep-item';
import type { TappedWord } from './word-lookups';

export interface KeptItemParts {
  readonly item: DictionarySearchItem;
  /** The language of its meanings. */
  readonly locale: string;
  readonly wordbook: WordbookStore;
  /** For a word that was tapped in a text. */
  readonly tapped?: TappedWord;
}

/** Whether a word of the dictionary is kept, and how to change that. A kept word can always be removed. */
export function useKeptItem({ item, wordbook, ...found }: KeptItemParts) {
  const changeWord = useWordChange();
  const kept = useStore(wordbook.wordbook, () => isItemInWordbook(wordbook, item));
  const writable = useStore(wordbook.wordbook, () => wordbook.isWordbookWritable);
  const { displayWord, canAdd } = item.wordbookState;
  const toggle = () => changeWord(displayWord, !kept, (inWordbook) => keepItem(wordbook, item, { ...found, inWordbook }));
  return { kept, writable, canToggle: writable && (kept || canAdd), toggle };
}
