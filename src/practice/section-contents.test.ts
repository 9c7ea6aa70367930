import { expect, test } from 'vitest';
import { learningAudioReader } from '../lessons/learning-audio';
import { recordingsOf } from './listening/content';
import { parseReadingPassages } from './reading/content';

const book = { bookKey: 'panda', revisionId: 3, assetBaseUrl: 'https://media.test/panda' };
const options = ['A', 'B', 'C', 'D'].map((id) => ({ id, text: `answer ${id}` }));
const asked = (id: string, more: object = {}) => ({
  exercise_id: id,
  type: 'single_choice',
  instruction: 'Choose.',
  prompt: 'Who is it?',
  prompt_translation: '谁？',
  learning_refs: ['w1'],
  options,
  ...more,
});

const heard = (id: string, recording: string, category: string) =>
  asked(id, { audio_asset_ref: `assets/audio/${recording}.mp3`, material_id: recording, category });
const hear = (category: Parameters<typeof recordingsOf>[0], exercises: readonly object[]) =>
  recordingsOf(category)(
    { practice_sections: { listening_practice: { exercises } } },
    { readAudio: learningAudioReader(book, null), report: () => undefined },
  );

test('questions about one recording stand together, wherever they come', async () => {
  const exercises = [
    heard('1', 'one', 'scene_comprehension'),
    heard('2', 'word', 'word_meaning'),
    heard('3', 'two', 'scene_comprehension'),
    heard('4', 'one', 'scene_comprehension'),
  ];
  const scenes = hear('scene_comprehension', exercises) ?? [];
  expect(scenes.map(({ id, questions }) => [id, questions.map((question) => question.id)])).toEqual([
    ['one', ['1', '4']],
    ['two', ['3']],
  ]);
  const [heardTwice] = hear('word_meaning', [...exercises, heard('5', 'word', 'sentence_meaning')]) ?? [];
  expect(heardTwice?.asked.map(({ id }) => id)).toEqual(['2', '5']);
  expect(scenes[0]?.audio?.tapEvent).toMatchObject({ contentId: 'listening:1', kind: 'LISTENING' });
  expect(await scenes[0]?.audio?.address(false)).toBe('https://media.test/panda/assets/audio/one.mp3');
  expect(hear('sentence_meaning', exercises)).toEqual([]);
  expect(hear('word_meaning', [])).toBeNull();
});

test.each([
  ['without a recording', asked('1', { category: 'word_meaning' }), '听力题目缺少音频或不是单选题'],
  ['of no known kind', heard('1', 'one', 'songs'), '听力题型分类无效'],
  ['from outside the book', heard('1', '../one', 'word_meaning'), '听力音频资源无效'],
])('a listening question %s fails the book', (_, exercise, message) => {
  expect(() => hear('word_meaning', [exercise])).toThrow(message);
});

const sentence = (id: string) => ({ sentence_id: id, text_en: 'Up it goes!' });
const read = (questions: number, passages: object = {}, paragraphs = [[sentence('a'), sentence('b')], [sentence('c')]]) =>
  parseReadingPassages({
    practice_sections: {
      reading_comprehension: {
        schema_version: '1.0',
        paragraphs,
        exercises: Array.from({ length: questions }, (_, index) => asked(`${index + 1}`, { learning_refs: [] })),
        ...passages,
      },
    },
  });
const halves = (...counts: readonly number[]) => ({
  passages: counts.map((paragraph_count) => ({ paragraph_count, exercise_count: 4 })),
});

test('a story is read as a whole or in two passages, each with its own questions', () => {
  const sizes = (passages: ReturnType<typeof read>) =>
    passages?.map(({ paragraphs, questions }) => [paragraphs.length, questions.length]);
  expect(sizes(read(6))).toEqual([[2, 6]]);
  expect(sizes(read(8, halves(1, 1)))).toEqual([
    [1, 4],
    [1, 4],
  ]);
});

test.each([
  ['one question', () => read(1), 'questions'],
  ['a paragraph that belongs to no passage', () => read(8, halves(1, 0)), 'groups'],
  ['too few questions for two passages', () => read(7, halves(1, 1)), 'groups'],
  ['passages that are null', () => read(8, { passages: null }), 'groups'],
  ['a sentence twice', () => read(4, {}, [[sentence('a')], [sentence('a')]]), 'sentence'],
])('%s fails the book', (_, reading, part) => {
  expect(reading).toThrow(`Invalid reading comprehension ${part}`);
});
