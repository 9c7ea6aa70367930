import type { BookSource, ExampleSource, GrammarSource, PatternSource, PhraseSource, WordSource } from './book-source';
import { placeOfWords } from './place-of-words';
import type { StorySentence } from './story';

interface StudyItemBase {
  readonly id: string;
  /** The form in which the story has it, when the author names one. */
  readonly inStory: string | undefined;
  readonly sentence: StorySentence;
  /** Further sentences of the story with the same words. */
  readonly more: readonly StorySentence[];
  readonly example: ExampleSource;
  /** The words to emphasize in the story and in the example. */
  readonly shown: { readonly inStory: string; readonly inExample: string };
}

export type StudyItem = StudyItemBase &
  (
    | { readonly section: 'word'; readonly source: WordSource; readonly wordKey: string }
    | { readonly section: 'phrase'; readonly source: PhraseSource }
    | { readonly section: 'sentence'; readonly source: PatternSource }
    | { readonly section: 'grammar'; readonly source: GrammarSource }
  );

const moreAtMost = 2;

/** What a book teaches, each item with the place in the story that it comes from. */
export function studyItemsOf(book: BookSource, story: readonly StorySentence[]): readonly StudyItem[] {
  const base = (
    section: string,
    index: number,
    source: { inStory?: string; example: ExampleSource },
    headword?: string,
  ): StudyItemBase => {
    const inStory = source.inStory ?? headword ?? '';
    const [sentence, ...more] = story.filter(({ text }) => placeOfWords(text, inStory) >= 0);
    if (!sentence) throw new Error(`"${inStory}" stands in no sentence of the story`);
    return {
      id: `${section}_${String(index + 1).padStart(3, '0')}`,
      inStory: source.inStory,
      sentence,
      more: more.slice(0, moreAtMost),
      example: source.example,
      shown: { inStory, inExample: source.example.highlight ?? headword ?? '' },
    };
  };
  return [
    ...book.words.map((source, index) => ({
      ...base('word', index, source, source.word),
      section: 'word' as const,
      source,
      wordKey: source.word,
    })),
    ...book.phrases.map((source, index) => ({
      ...base('phrase', index, source, source.phrase),
      section: 'phrase' as const,
      source,
    })),
    ...book.patterns.map((source, index) => ({ ...base('pattern', index, source), section: 'sentence' as const, source })),
    ...book.grammar.map((source, index) => ({ ...base('grammar', index, source), section: 'grammar' as const, source })),
  ];
}
