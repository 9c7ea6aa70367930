/*
 * Asks up to two things about each phrase of a book: its meaning, and the gap that it fills in an
 * example sentence. Both questions share the same other phrases as wrong answers, the same
 * explanation and the same refs. They get no id until the questions of all phrases have been mixed
 * together.
 */
import type { Book } from '../library/library';
import { choice, filled, othersThan } from './exercise';
import { mixed } from './mixing';
import type { Practice } from './practice';
import { capitals, withoutWords } from './sentences';
import { itemsOf } from './words';

const count = 4;

/** What a phrase means, and where it fits. */
export function phrasePractice(book: Book): Practice {
  const phrases = itemsOf(book, 'phrase');
  const written = capitals(book);
  const questions = phrases.flatMap((phrase, index) => {
    const { source, shown, example } = phrase;
    const explanation = filled(
      {
        'zh-Hans': '“{phrase}”的意思是“{meaning}”。',
        en: '“{phrase}” means: {meaning}.',
        ja: '「{phrase}」は「{meaning}」という いみです。',
      },
      { phrase: source.phrase, meaning: source.meaning },
    );
    // The seed has the place of the phrase in the list, so moving a phrase within the book may
    // change its wrong answers.
    const others = othersThan(phrase, phrases, count - 1, {
      seed: `${book.key} ${index}`,
      textOf: (other) => other.source.meaning,
    });
    // Sorting keeps the right phrase from standing first among the ids.
    const more = () => ({ learning_refs: [phrase, ...others].map((item) => item.id).sort() });
    // When no gap can be made, the phrase has only the question about its meaning.
    const sentence = withoutWords(example.text, shown.inExample);
    return [
      {
        type: 'single_choice',
        instruction: { 'zh-Hans': '这个短语是什么意思？', en: 'What does this phrase mean?', ja: 'この フレーズの いみは？' },
        prompt: source.phrase,
        right: source.meaning,
        wrong: others.map((other) => other.source.meaning),
        explanation,
        more,
      },
      ...(sentence
        ? [
            {
              type: 'fill_blank',
              // More than one phrase may fit a sentence: the meaning says which one is wanted.
              instruction: filled(
                {
                  'zh-Hans': '选出缺少的短语，它的意思是“{meaning}”。',
                  en: 'Which phrase is missing?\nIt means: {meaning}.',
                  ja: 'ぬけている フレーズは？ いみは「{meaning}」です。',
                },
                { meaning: source.meaning },
              ),
              prompt: sentence.prompt,
              right: written(shown.inExample, sentence.atStart),
              wrong: others.map((other) => written(other.shown.inExample, sentence.atStart)),
              explanation,
              more,
            },
          ]
        : []),
    ];
  });
  // The ids are given after mixing, so they follow the mixed order and don't tell which phrase is
  // asked.
  return {
    exercises: mixed(questions, `${book.key} phrase_practice`).map((question, index) =>
      choice(book, { id: `phrase_practice_${index + 1}`, ...question }),
    ),
  };
}
