import { placeOfStoryForm } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import { isSingleWord } from '../ui/word-tokens';
import type { LearningTools } from './learning-tools';

/** Where a tap on the word itself leads: for a phrase to all about it in this book, for a word to the dictionary. */
export function headwordTap(item: LearningItem, { openItemSheet, lookUpWord }: LearningTools): (() => void) | undefined {
  const { code, headword, meaning, source } = item;
  if (headword === null) return undefined;
  if (code === 'PHRASE' && meaning !== null) return () => openItemSheet(item);
  if (code !== 'WORD' || !isSingleWord(headword) || !lookUpWord) return undefined;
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
export function storyFormTap(item: LearningItem, form: string, tools: LearningTools): (() => void) | undefined {
  const { code, headword, source, formRelation } = item;
  const { lookUpWord } = tools;
  if (code === 'PHRASE') return headwordTap(item, tools);
  if (code !== 'WORD' || headword === null || !isSingleWord(form) || !lookUpWord) return undefined;
  const place = placeOfStoryForm(item, form);
  return () =>
    lookUpWord({
      word: place?.text ?? form,
      sentence: source.text ?? form,
      translation: source.translation ?? '',
      ...(place?.payload === undefined ? { source: { text: form } } : { readerWordId: place.payload }),
      context: 'storySentence',
      form: { headword, relation: formRelation },
    });
}
