import type { Explained } from '../library/book-source';
import type { Book } from '../library/library';
import { placeOfWords } from '../library/place-of-words';
import type { StorySentence } from '../library/story';
import { choice, filled, inLanguage, othersThan } from './exercise';
import type { Practice } from './practice';
import { capitals, withoutWords } from './sentences';
import { meaningOf, type WordItem, wordsInMixedOrder } from './words';

const count = 4;
/** What the app shows in place of the gap; the places of the words behind it count with it. */
const gap = '  _____  ';

/** A sentence of the story has lost a word; which one? */
export function storyGap(book: Book): Practice {
  const written = capitals(book);
  /** As it stands in the story, without the capital of a sentence's start. */
  const formOf = ({ shown }: WordItem): string => written(shown.inStory, false);
  const all = wordsInMixedOrder(book, 'story_gap');
  const words = withSentences(all);
  return {
    exercises: words.map(({ word, sentence }, index) => {
      const id = `story_gap_${index + 1}`;
      const others = othersThan(
        word,
        all.filter((other) => other === word || !sentence.text.toLowerCase().includes(other.shown.inStory.toLowerCase())),
        count - 1,
        { seed: id, textOf: formOf, like: ({ source }) => source.partOfSpeech === word.source.partOfSpeech },
      );
      return choice(book, {
        id,
        type: 'story_gap',
        // The English explanation of a sentence tells what happens, not what each word says: there the meaning helps.
        instruction: filled(
          {
            'zh-Hans': '故事里少了哪个词？',
            en: 'Which word is missing?\nIt means: {meaning}.',
            ja: 'ぬけている たんごは どれ？',
          },
          { meaning: word.source.meaning },
        ),
        right: formOf(word),
        wrong: others.map(formOf),
        explanation: explanationOf(word, formOf(word)),
        more: (locale) => ({
          word_refs: [id],
          ...withGap(sentence, word.shown.inStory),
          source_translation: inLanguage(sentence.explained, locale),
        }),
      });
    }),
  };
}

/** Each word has a sentence of its own: one that stood there twice would fill its gaps itself. Rare words choose first. */
function withSentences(words: readonly WordItem[]): { readonly word: WordItem; readonly sentence: StorySentence }[] {
  const taken = new Set<string>();
  return words
    .map((word) => ({
      word,
      sentences: [word.sentence, ...word.more].filter(({ text }) => leavesOpen(text, word)),
    }))
    .sort((a, b) => a.sentences.length - b.sentences.length)
    .flatMap(({ word, sentences }) => {
      const sentence = sentences.find(({ text }) => !taken.has(text));
      if (!sentence) return [];
      taken.add(sentence.text);
      return [{ word, sentence }];
    });
}

/** Whether the rest of a sentence tells nothing of its word: neither another form of it, nor an “an” before it, which few fit. */
function leavesOpen(text: string, { shown, source }: WordItem): boolean {
  const rest = withoutWords(text, shown.inStory)?.prompt;
  return rest !== undefined && placeOfWords(rest.toLowerCase(), source.word) < 0 && !/\ban _/i.test(rest);
}

/** What the word means, and first how it belongs to the form that was missing. */
function explanationOf(word: WordItem, form: string): Explained {
  const { word: headword, formRelation } = word.source;
  if (!formRelation) return meaningOf(word);
  return filled(
    {
      'zh-Hans': '“{form}”是“{headword}”的变化：{formRelation}。{meaning}',
      en: '“{form}” comes from “{headword}” ({formRelation}). {meaning}',
      ja: '「{form}」は「{headword}」の {formRelation}です。{meaning}',
    },
    { form, headword, formRelation, meaning: meaningOf(word) },
  );
}

function withGap({ text, words }: StorySentence, missing: string): object {
  const start = placeOfWords(text, missing);
  const end = start + missing.length;
  const before = text.slice(0, start).trimEnd();
  const after = text.slice(end).trimStart();
  const shift = before.length + gap.length + after.length - text.length;
  return {
    prompt_segments: [
      { text: before, blank: false },
      { text: '', blank: true },
      { text: after, blank: false },
    ].filter(({ text: part, blank }) => blank || part !== ''),
    prompt_lookup_words: words
      .filter((word) => word.end <= start || word.start >= end)
      .map((word) => (word.start < start ? word : { ...word, start: word.start + shift, end: word.end + shift })),
  };
}
