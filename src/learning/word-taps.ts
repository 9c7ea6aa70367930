import { placeOfStoryForm } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import type { WordLookup } from '../lessons/word-lookup';
import { isSingleWord } from '../ui/word-tokens';

interface Ways {
  readonly openItemSheet: (item: LearningItem) => void;
  readonly lookUpWord: (lookup: WordLookup) => void;
}

/** Where a tap on the word itself leads: for a phrase to all about it in this book, for a word to the dictionary. */
export function headwordTap(item: LearningItem, { openItemSheet, lookUpWord }: Ways): (() => void) | undefined {
  const { code, headword, meaning, source } = item;
  if (headword === null) return undefined;
  if (code === 'PHRASE' && meaning !== null) return () => openItemSheet(item);
  if (code !== 'WORD' || !isSingleWord(headword)) return undefined;
  const { text: sentence } = source;
  return () =>
    lookUpWord({
      word: headword,
      sentence: sentence ?? headword,
      translation: source.translation ?? '',
      source: { text: headword },
      context: sentence === null ? 'learningWord' : 'storySentence',
    });
}

/** Where a tap on the form that the story uses leads: to its own place in the book, when that is known. */
export function storyFormTap(item: LearningItem, form: string, ways: Ways): (() => void) | undefined {
  const { code, headword, source, formRelation } = item;
  if (code === 'PHRASE') return headwordTap(item, ways);
  if (code !== 'WORD' || headword === null || !isSingleWord(form)) return undefined;
  const place = placeOfStoryForm(item, form);
  return () =>
    ways.lookUpWord({
      word: place?.text ?? form,
      sentence: source.text ?? form,
      translation: source.translation ?? '',
      ...(place?.payload === undefined ? { source: { text: form } } : { readerWordId: place.payload }),
      context: 'storySentence',
      form: { headword, relation: formRelation },
    });
}
