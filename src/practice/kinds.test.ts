/*
 * Builds a small book document, sends it through openExercises and checks the exercise ids that
 * come out, or the error that refuses the book. The helper sent makes the document and open turns
 * the outcome into two flat lists, so each test spoils one detail and compares the rest. Two
 * outcomes are kept apart: a wrong look-up place is reported and the exercises stay, while a fault
 * in an exercise itself throws.
 */
import { expect, test } from 'vitest';
import { openExercises } from './kinds';

// oxlint-disable-next-line typescript/no-explicit-any -- a document as it is sent, for tests to spoil
type Sent = any;

/**
 * The documents share this one array. A test that spoils it must put a new array in its place, as
 * slice and spread do below, or later tests would get the spoiled one.
 */
const options = ['A', 'B', 'C'].map((id) => ({ id, text: `answer ${id}` }));

/**
 * A function and not a constant, because the tests change the document they get.
 */
const sent = (): Sent => ({
  word_practice: {
    sections: {
      word_match: {
        exercises: [
          { exercise_id: 'match', type: 'word_match', word_refs: ['w1'], instruction: 'Choose.', prompt: 'hill', options },
        ],
      },
      word_spelling: {
        exercises: [
          {
            exercise_id: 'spell',
            type: 'letter_spelling',
            word_refs: ['w2'],
            instruction: 'Spell.',
            prompt: 'a hill',
            tiles: options,
          },
        ],
      },
      story_gap: {
        exercises: [
          {
            exercise_id: 'gap',
            type: 'story_gap',
            word_refs: ['w3'],
            instruction: 'Choose.',
            options,
            prompt_segments: [{ text: 'Mia runs' }, { text: '', blank: true }, { text: 'the hill.' }],
            prompt_lookup_words: [{ readerWordId: 'w4', surfaceWord: 'hill', start: 21, end: 25 }],
          },
        ],
      },
    },
  },
  practice_sections: {
    phrase_practice: {
      exercises: [
        { exercise_id: 'phrase', type: 'ordering', instruction: 'Order.', prompt: 'up', options, learning_refs: ['phrase_001'] },
      ],
    },
  },
});

/**
 * No recording is ever found here, and errors that don't stop the book are collected in reported
 * instead of being thrown.
 */
const open = (document: Sent) => {
  const reported: unknown[] = [];
  const opened = openExercises(document, { readAudio: () => null, report: (error) => reported.push(error) });
  return { ids: opened.flatMap(({ exerciseIds }) => exerciseIds), reported };
};

test('a book shows what it has, in the order of the app', () => {
  expect(open({})).toEqual({ ids: [], reported: [] });
  // There is no word cross in the document, so that kind adds no id between spell and gap.
  expect(open(sent())).toEqual({ ids: ['match', 'spell', 'gap', 'phrase'], reported: [] });
});

test('places of words that do not fit their sentence cost the look-up, not the book', () => {
  const document = sent();
  // With start at 20 instead of 21 the place covers five characters, and "hill" has four.
  document.word_practice.sections.story_gap.exercises[0].prompt_lookup_words[0].start = 20;
  expect(open(document)).toMatchObject({ ids: ['match', 'spell', 'gap', 'phrase'], reported: [expect.any(Error)] });
});

// Each row has a name, a part of the expected message, and a change to the document. Its first
// argument is the sections of word practice, its second the other practice sections.
test.each<[string, string, (words: Sent, sections: Sent) => void]>([
  ['an exercise twice', '重复题目', (_, { phrase_practice: { exercises } }) => void (exercises[0].exercise_id = 'gap')],
  ['two answers to choose from', '选项数量', ({ word_match: { exercises } }) => void (exercises[0].options = options.slice(1))],
  ['an answer without text', 'id 或 text', ({ word_match: { exercises } }) => void (exercises[0].options = [...options, {}])],
  ['two gaps', '故事补词题干无效', ({ story_gap: { exercises } }) => void (exercises[0].prompt_segments[0].blank = true)],
  ['an unknown kind', '不支持的练习类型', (_, { phrase_practice: { exercises } }) => void (exercises[0].type = 'drawing')],
  [
    'nothing it refers to',
    '练习缺少关联学习项',
    (_, { phrase_practice: { exercises } }) => void (exercises[0].learning_refs = []),
  ],
])('a book with %s is refused as a whole', (_, message, spoil) => {
  const document = sent();
  spoil(document.word_practice.sections, document.practice_sections);
  // A string given to toThrow needs to be only a part of the message, so these texts may be
  // shorter than the errors.
  expect(() => open(document)).toThrow(message);
});
