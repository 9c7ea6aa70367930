/*
 * Turns each grammar item of a book into up to two questions: a gap to fill with the right form,
 * and a sentence to put back in order. Both stay functions waiting for an id, because
 * sentencesFirst mixes them before it numbers them. Either may be missing, and sentencesFirst
 * drops what is undefined.
 */
import type { Book } from '../library/library';
import { choice, type Exercise } from './exercise';
import type { Practice } from './practice';
import { sentenceOrder, sentencesFirst } from './sentence-order';
import { capitals, withoutWords } from './sentences';
import { itemsOf, ruleBelow } from './words';

/** Which form is right in a new sentence, and how the sentence of the story is built. */
export function grammarPractice(book: Book): Practice {
  const written = capitals(book);
  const asked = itemsOf(book, 'grammar').map((item) => {
    const { source, shown, example } = item;
    const explanation = ruleBelow(source.form, source.rule);
    const gap = withoutWords(example.text, shown.inExample);
    const rightForm =
      gap &&
      ((id: string): Exercise =>
        choice(book, {
          id,
          type: 'fill_blank',
          instruction: { 'zh-Hans': '哪一个填进去是对的？', en: 'Which one is right here?', ja: 'ただしいのは どれ？' },
          prompt: gap.prompt,
          right: shown.inExample,
          wrong: source.mistakes.map((mistake) => written(mistake, gap.atStart)),
          explanation,
          more: () => ({ learning_refs: [item.id] }),
        }));
    // Tries the item's own sentence first, then the further ones. With `apart`, sentenceOrder
    // refuses a text whose asked words lie together in one piece, so the first usable text wins.
    const order = [item.sentence, ...item.more].map((text) =>
      sentenceOrder(book, item, { text, words: shown.inStory, explanation, apart: true }),
    );
    return { choice: rightForm, sentence: order.find((exercise) => exercise !== undefined) };
  });
  return { exercises: sentencesFirst(book, 'grammar_practice', asked) };
}
