import type { ExampleSource, Explained } from '../library/book-source';
import type { Book } from '../library/library';
import { placeOfWords } from '../library/place-of-words';
import type { StudyItem } from '../library/study-items';
import { type Exercise, filled, order } from './exercise';
import { piecesOf, sentencesOf } from './sentences';

/** The sentence with some words of a text, in pieces to be put in order; nothing when it is too short. */
export function sentenceOrder(
  book: Book,
  item: StudyItem,
  {
    prompt,
    text,
    words,
    because,
    apart = false,
  }: {
    readonly prompt: string;
    readonly text: ExampleSource;
    readonly words: string;
    readonly because: Explained;
    /** For words whose own order is asked for: it is given away when they lie together in one piece. */
    readonly apart?: boolean;
  },
): ((id: string) => Exercise) | undefined {
  const sentences = sentencesOf(text.text);
  const place = sentences.findIndex((sentence) => placeOfWords(sentence, words) >= 0);
  const right = piecesOf(sentences[place] ?? text.text);
  if (!right || (apart && right.some((piece) => placeOfWords(piece, words) >= 0))) return undefined;
  const translation = (language: 'zh-Hans' | 'ja'): string => {
    const translations = sentencesOf(text.explained[language] ?? '');
    return translations.length === sentences.length ? (translations[place] ?? '') : '';
  };
  // In English the explanation tells something else than the sentence: it would only confuse here.
  const explained: Explained = { 'zh-Hans': translation('zh-Hans'), en: '', ja: translation('ja') };
  return (id) =>
    order(book, {
      id,
      type: 'ordering',
      instruction: filled(
        {
          'zh-Hans': '排出正确的顺序。\n{explained}',
          en: 'Put the words in order.',
          ja: 'ただしい じゅんに ならべよう。\n{explained}',
        },
        { explained },
      ),
      prompt,
      right,
      explanation: because,
      more: () => ({ learning_refs: [item.id] }),
    });
}
