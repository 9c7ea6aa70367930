import { StateError } from '../base/errors';
import type { WordbookStore } from '../words/wordbook-store';
import type { DictionarySearchItem } from './dictionary-service';
import { wordCard } from './word-card';
import type { TappedWord } from './word-lookups';

/** Whether the word is kept. The wordbook on the device knows newer changes than the answer. */
export function isItemInWordbook(wordbook: WordbookStore, { wordbookState }: DictionarySearchItem): boolean {
  return (wordbook.findWordbookWordState(wordbookState.wordKey) ?? wordbookState).inWordbook;
}

/** Keeps a word by where it was found, or removes it. `tapped` tells of one that was tapped in a text. */
export async function keepItem(
  wordbook: WordbookStore,
  item: DictionarySearchItem,
  { inWordbook, locale, tapped }: { readonly inWordbook: boolean; readonly locale: string; readonly tapped?: TappedWord },
): Promise<void> {
  const { sourceType, sourceRefId, wordKey } = item.wordbookState;
  const ofStory = sourceType === 'DICTIONARY' ? undefined : tapped;
  const card = inWordbook ? wordCard(item, locale, ofStory) : undefined;
  if (!ofStory) return wordbook.captureWordToWordbook(item.wordbookState, inWordbook, card);
  if (!ofStory.book || ofStory.readerWordId === undefined) throw new StateError('普通词典查询不能写入正文词位来源');
  return wordbook.setReaderWordInWordbook({ ...ofStory.book, sourceRefId, wordKey }, inWordbook, card);
}
