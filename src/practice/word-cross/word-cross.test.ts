import { expect, test } from 'vitest';
import { crossing } from './answer';
import { buildWordCrossCells } from './board';
import { parseWordCrossPackage } from './content';

/** "whoosh" lies flat; the others cross what stands there already, at the places behind them. */
const placed = [
  ['whoosh', 0, 1, 'HORIZONTAL', []],
  ['her', 0, 6, 'VERTICAL', [0]],
  ['over', 0, 3, 'VERTICAL', [0]],
  ['red', 3, 3, 'HORIZONTAL', [0]],
  ['kite', 2, 0, 'HORIZONTAL', [3]],
  ['run', 2, 6, 'HORIZONTAL', [0]],
] as const;

// oxlint-disable-next-line typescript/no-explicit-any -- a document as it is sent, for tests to spoil
type Sent = any;

/** Tiles are called after their places in the word. */
const sent = (): Sent => ({
  schema_version: '2.11',
  level: 'BEGINNER',
  word_cross: {
    title: 'Word crossword',
    words: placed.map(([lemma]) => ({ word_ref: lemma, lemma, source_kind: 'BOOK', meaning: lemma, part_of_speech: 'noun' })),
    board: {
      board_id: 'board',
      row_count: 4,
      column_count: 9,
      exercise_order: placed.map(([lemma]) => lemma),
      slots: placed.map(([lemma, row, column, direction, crossed]) => ({
        exercise_id: lemma,
        word_ref: lemma,
        row,
        column,
        direction,
        length: lemma.length,
        fixed_tiles: crossed.map((offset) => ({ offset, tile_id: String(offset) })),
      })),
    },
    exercises: placed.map(([lemma]) => ({
      exercise_id: lemma,
      type: 'word_cross',
      word_refs: [lemma],
      board_id: 'board',
      instruction: 'Spell it.',
      prompt: lemma,
      tiles: Array.from(lemma, (text, place) => ({ id: String(place), text })),
    })),
  },
});

test('a book may come with or without a crossword', () => {
  expect(parseWordCrossPackage({})).toBeNull();
  expect(parseWordCrossPackage({ word_cross: null })).toBeNull();
  expect(parseWordCrossPackage(sent())?.words.map(({ id }) => id)).toEqual(placed.map(([lemma]) => lemma));
});

test.each<[string, string, (cross: Sent, document: Sent) => void]>([
  ['no object', '交叉拼词内容必须是对象', (_, document) => void (document.word_cross = [])],
  ['a newer form', '交叉拼词学习内容版本无效', (_, document) => void (document.schema_version = '2.12')],
  ['too few words for the level', '交叉拼词数量与绘本等级不匹配', (_, document) => void (document.level = 'ADVANCED')],
  ['a board that is too high', '交叉拼词棋盘无效', ({ board }) => void (board.row_count = 10)],
  ['a number sent as text', '交叉拼词缺少整数 row_count', ({ board }) => void (board.row_count = '4')],
  ['a word without a meaning', '交叉拼词缺少 meaning_zh', ({ words }) => void delete words[0].meaning],
  ['a capital letter', '交叉拼词字母块无效', ({ exercises }) => void (exercises[0].tiles[0].text = 'W')],
  ['an exercise without a place', '交叉拼词槽位未覆盖全部练习', ({ board }) => void (board.slots[1].exercise_id = 'whoosh')],
  ['a first word that hangs', '交叉拼词槽位与单词不一致', ({ board }) => void (board.slots[0].direction = 'VERTICAL')],
  ['letters that contradict each other', '交叉拼词字母冲突', ({ board }) => void (board.slots[1].column = 5)],
  ['a word beside the board', '交叉拼词槽位越界', ({ board }) => void (board.column_count = 8)],
  ['a word that touches no other', '交叉拼词包含孤立单词', ({ board }) => void (board.slots[1].column = 8)],
  ['a letter that no word before has brought', '交叉拼词固定字母无效', ({ board }) => void (board.slots[1].fixed_tiles = [])],
])('a crossword with %s is refused', (_, message, spoil) => {
  const document = sent();
  spoil(document.word_cross, document);
  expect(() => parseWordCrossPackage(document)).toThrow(message);
});

test('letters fill the open places, and those of solved words stay for the next', () => {
  const cross = parseWordCrossPackage(sent());
  const [first, her] = cross?.words ?? [];
  if (!first || !her) throw new Error('The crossword has no words');
  const way = crossing(her);
  expect(way.sent(['1'])).toBeNull();
  expect(way.sent(['1', '2'])).toEqual(['0', '1', '2']);
  expect(way.restored(['0', '2', '1'])).toEqual(['2', '1']);
  expect(way.restored(['0', '1', '1'])).toBeNull();

  const cells = buildWordCrossCells(cross?.words ?? [], 1, (index) => (index === 0 ? ['0', '1', '2', '3', '4', '5'] : ['1']));
  const down = cells.filter(({ column }) => column === 6).toSorted((one, other) => one.row - other.row);
  expect(down.map(({ letter, of, number }) => [letter, of, number])).toEqual([
    ['h', 'current', 2],
    ['e', 'current', null],
    [null, 'current', 6],
  ]);
});
