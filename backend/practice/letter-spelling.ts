/*
 * Asks for the spelling of a book's words: the meaning is the prompt, and the single letters are
 * the pieces to be put in order.
 */
import type { Book } from '../library/library';
import { order } from './exercise';
import type { Practice } from './practice';
import { meaningOf, wordsInMixedOrder } from './words';

/** The meaning stands there; which letters, in which order, are the word? The app takes up to 24. */
export function letterSpelling(book: Book): Practice {
  // Words with a space, hyphen, apostrophe or accent drop out, and so do those of one letter. This
  // comes before the numbering, so the ids run on without gaps.
  const words = wordsInMixedOrder(book, 'letter_spelling').filter(({ source }) => /^[a-z]{2,24}$/i.test(source.word));
  return {
    exercises: words.map((word, index) => {
      const id = `letter_spelling_${index + 1}`;
      return order(book, {
        id,
        type: 'letter_spelling',
        instruction: {
          'zh-Hans': '用下面的字母拼出单词。',
          en: 'Spell the word with these letters.',
          ja: 'もじを ならべて たんごを つくろう。',
        },
        prompt: word.source.meaning,
        right: Array.from(word.source.word.toLowerCase()),
        as: 'tiles',
        explanation: meaningOf(word),
        more: () => ({ word_refs: [id] }),
      });
    }),
  };
}
