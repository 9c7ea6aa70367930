import type { BookRecordings, BookSource, Explained, SentenceSource } from './book-source';
import { placeOfWords } from './place-of-words';

export interface StoryWord {
  readonly readerWordId: string;
  readonly surfaceWord: string;
  readonly start: number;
  readonly end: number;
}

interface StoryHint {
  readonly words: readonly StoryWord[];
  readonly gloss: Explained;
}

export interface StorySentence {
  readonly id: string;
  readonly pageNumber: number;
  readonly text: string;
  readonly explained: Explained;
  readonly words: readonly StoryWord[];
  readonly hints: readonly StoryHint[];
  /** Seconds in the page's recording. */
  readonly time: { readonly start: number; readonly end: number } | undefined;
}

const englishWord = /[A-Za-z]+(?:['’-][A-Za-z]+)*/g;
const three = (number: number): string => String(number).padStart(3, '0');

/** The sentences of a book in order, each with the positions of its words. */
export function storyOf({ pages }: BookSource, recordings: BookRecordings | undefined): readonly StorySentence[] {
  return pages.flatMap(({ sentences }, page) =>
    sentences.map((sentence, index) => {
      const id = `page_${three(page + 1)}_sentence_${three(index + 1)}`;
      const words = Array.from(sentence.text.matchAll(englishWord), (match, word) => ({
        readerWordId: `${id}_word_${three(word + 1)}`,
        surfaceWord: match[0],
        start: match.index,
        end: match.index + match[0].length,
      }));
      return {
        id,
        pageNumber: page + 1,
        text: sentence.text,
        explained: sentence.explained,
        words,
        hints: hintsOf(sentence, words),
        time: recordings?.pages[page]?.sentences[index],
      };
    }),
  );
}

function hintsOf({ text, hints = [] }: SentenceSource, words: readonly StoryWord[]): readonly StoryHint[] {
  let from = 0;
  return hints.map((hint) => {
    const start = placeOfWords(text, hint.words, from);
    if (start < 0) throw new Error(`the hint "${hint.words}" stands nowhere in "${text}"`);
    from = start + hint.words.length;
    return { words: words.filter((word) => word.start >= start && word.end <= from), gloss: hint.gloss };
  });
}

export interface Segment {
  readonly text: string;
  readonly highlighted: boolean;
}

/** The sentence cut so that `words` stand out; nothing when they aren't in it. */
export function highlight(sentence: string, words: string): readonly Segment[] {
  const start = placeOfWords(sentence, words);
  if (start < 0) return [];
  const end = start + words.length;
  return [
    { text: sentence.slice(0, start), highlighted: false },
    { text: sentence.slice(start, end), highlighted: true },
    { text: sentence.slice(end), highlighted: false },
  ].filter((segment) => segment.text !== '');
}
