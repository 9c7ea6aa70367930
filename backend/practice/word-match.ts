import type { Book } from '../library/library';
import { choice, othersThan } from './exercise';
import type { Practice } from './practice';
import { meaningOf, wordsInMixedOrder } from './words';

const count = 4;

/** The word stands there; which meaning is its own? */
export function wordMatch(book: Book): Practice {
  const words = wordsInMixedOrder(book, 'word_match');
  return {
    exercises: words.map((word, index) => {
      const id = `word_match_${index + 1}`;
      const others = othersThan(word, words, count - 1, {
        seed: id,
        textOf: ({ source }) => source.meaning,
        like: ({ source }) => source.partOfSpeech === word.source.partOfSpeech,
      });
      return choice(book, {
        id,
        type: 'word_match',
        instruction: { 'zh-Hans': '这个单词是什么意思？', en: 'What does this word mean?', ja: 'この たんごの いみは？' },
        prompt: word.source.word,
        right: word.source.meaning,
        wrong: others.map(({ source }) => source.meaning),
        explanation: meaningOf(word),
        more: () => ({ word_refs: [id] }),
      });
    }),
  };
}
