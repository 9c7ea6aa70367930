import type { Explained } from '../library/book-source';
import type { Book } from '../library/library';
import type { StudyItem } from '../library/study-items';
import { filled } from './exercise';
import { mixed } from './mixing';

type ItemOf<S extends StudyItem['section']> = Extract<StudyItem, { readonly section: S }>;
export type WordItem = ItemOf<'word'>;

export function itemsOf<S extends StudyItem['section']>(book: Book, section: S): ItemOf<S>[] {
  return book.studyItems.filter((item): item is ItemOf<S> => item.section === section);
}

/** Each kind of exercise goes through the words in its own order: the list of words beside it must not tell the solutions. */
export const wordsInMixedOrder = (book: Book, kind: string): WordItem[] => mixed(itemsOf(book, 'word'), `${book.key} ${kind}`);

export const meaningOf = ({ source: { word, meaning } }: WordItem): Explained =>
  filled(
    {
      'zh-Hans': '“{word}”的意思是“{meaning}”。',
      en: '“{word}” means: {meaning}.',
      ja: '「{word}」は「{meaning}」という いみです。',
    },
    { word, meaning },
  );

/** What there is to know about a form, and first the form itself: a question can't show it without telling its own answer. */
export function ruleBelow(form: string, rule: Explained): Explained {
  const both = '{form}\n{rule}';
  return filled({ 'zh-Hans': both, en: both, ja: both }, { form, rule });
}
