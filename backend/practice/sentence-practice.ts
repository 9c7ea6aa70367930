import type { Book } from '../library/library';
import { choice, type Exercise, othersThan } from './exercise';
import { mixed } from './mixing';
import type { Practice } from './practice';
import { sentenceOrder } from './sentence-order';
import { itemsOf } from './words';

const count = 4;

/** What a pattern says, and how a sentence is built with it. */
export function sentencePractice(book: Book): Practice {
  const patterns = itemsOf(book, 'sentence');
  const questions = patterns.flatMap((pattern) => {
    const { source, shown, example } = pattern;
    const others = othersThan(pattern, patterns, count - 1, {
      seed: `${book.key} ${pattern.id}`,
      textOf: (other) => other.source.meaning,
    });
    const meaning = (id: string): Exercise =>
      choice(book, {
        id,
        type: 'single_choice',
        instruction: { 'zh-Hans': '这个句型是什么意思？', en: 'What does this say?', ja: 'この いいかたの いみは？' },
        prompt: source.pattern,
        right: source.meaning,
        wrong: others.map((other) => other.source.meaning),
        explanation: source.use,
        more: () => ({ learning_refs: [pattern, ...others].map((item) => item.id).sort() }),
      });
    const built = { prompt: source.pattern, text: example, words: shown.inExample, because: source.use };
    return [meaning, sentenceOrder(book, pattern, built)];
  });
  return {
    exercises: mixed(
      questions.filter((question) => question !== undefined),
      `${book.key} sentence_practice`,
    ).map((ask, index) => ask(`sentence_practice_${index + 1}`)),
  };
}
