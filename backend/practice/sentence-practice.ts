import type { Explained, PatternSource } from '../library/book-source';
import type { Book } from '../library/library';
import { choice, type Exercise, othersThan } from './exercise';
import type { Practice } from './practice';
import { sentenceOrder, sentencesFirst } from './sentence-order';
import { itemsOf, ruleBelow } from './words';

const count = 4;

/**
 * What a pattern is for. Its meaning in Chinese or Japanese has the gaps and signs of the pattern itself: a child could match
 * them without reading. Its English title often has its words.
 */
const purposeOf = ({ title, meaning }: PatternSource): Explained => ({ ...title, en: meaning.en });

/** What a pattern is for, and how a sentence is built with it. */
export function sentencePractice(book: Book): Practice {
  const patterns = itemsOf(book, 'sentence');
  const asked = patterns.map((pattern) => {
    const { source, shown, example } = pattern;
    const explanation = ruleBelow(source.pattern, source.use);
    const others = othersThan(pattern, patterns, count - 1, {
      seed: `${book.key} ${pattern.id}`,
      textOf: (other) => purposeOf(other.source),
    });
    const purpose = (id: string): Exercise =>
      choice(book, {
        id,
        type: 'single_choice',
        instruction: { 'zh-Hans': '这个句型用来做什么？', en: 'What does this say?', ja: 'この いいかたで なにを する？' },
        prompt: source.pattern,
        right: purposeOf(source),
        wrong: others.map((other) => purposeOf(other.source)),
        explanation,
        more: () => ({ learning_refs: [pattern, ...others].map((item) => item.id).sort() }),
      });
    return { choice: purpose, sentence: sentenceOrder(book, pattern, { text: example, words: shown.inExample, explanation }) };
  });
  return { exercises: sentencesFirst(book, 'sentence_practice', asked) };
}
