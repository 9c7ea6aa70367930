import type { ExampleSource, Explained } from '../library/book-source';
import type { Book } from '../library/library';
import { placeOfWords } from '../library/place-of-words';
import type { StudyItem } from '../library/study-items';
import { type Exercise, order } from './exercise';
import { mixed } from './mixing';
import { capitals, piecesOf, sentencesOf } from './sentences';

/** An exercise that has no place on its page yet. */
type Ask = (id: string) => Exercise;

interface AskedAboutForm {
  readonly choice: Ask | undefined;
  readonly sentence: Ask | undefined;
}

/** All sentences to be built come first: the choices print the words of each form in their order. */
export function sentencesFirst(book: Book, kind: string, asked: readonly AskedAboutForm[]): Exercise[] {
  return [asked.map(({ sentence }) => sentence), asked.map(({ choice }) => choice)]
    .flatMap((questions) => mixed(questions, `${book.key} ${kind}`))
    .filter((ask) => ask !== undefined)
    .map((ask, index) => ask(`${kind}_${index + 1}`));
}

type Building = Extract<StudyItem, { readonly section: 'sentence' | 'grammar' }>;

/**
 * The sentence with some words of a text, in pieces to be put in order; nothing when it is too short.
 * What it says stands above them, not the form that it follows: that would show the order.
 */
export function sentenceOrder(
  book: Book,
  { id: itemId, source: { title } }: Building,
  {
    text,
    words,
    explanation,
    apart = false,
  }: {
    readonly text: ExampleSource;
    readonly words: string;
    readonly explanation: Explained;
    /** For words whose own order is asked for: it is given away when they lie together in one piece. */
    readonly apart?: boolean;
  },
): Ask | undefined {
  const sentences = sentencesOf(text.text);
  const place = sentences.findIndex((sentence) => placeOfWords(sentence, words) >= 0);
  const right = piecesOf(sentences[place] ?? text.text, capitals(book));
  if (!right || (apart && right.some((piece) => placeOfWords(piece, words) >= 0))) return undefined;
  const translation = (language: 'zh-Hans' | 'ja'): string => {
    const translations = sentencesOf(text.explained[language] ?? '');
    return (translations.length === sentences.length && translations[place]) || (title[language] ?? title.en);
  };
  return (id) =>
    order(book, {
      id,
      type: 'ordering',
      instruction: { 'zh-Hans': '排出正确的顺序。', en: 'Put the words in order.', ja: 'ただしい じゅんに ならべよう。' },
      // In English the explanation tells something else than the sentence: it would only confuse here.
      prompt: { 'zh-Hans': translation('zh-Hans'), en: title.en, ja: translation('ja') },
      right,
      explanation,
      more: () => ({ learning_refs: [itemId] }),
    });
}
