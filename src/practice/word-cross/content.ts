import { FormatError } from '../../base/errors';
import { integer, isJsonObject, list, matching, object, oneOf, orFail, under, type JsonObject, type Read } from '../../base/json';
import { exerciseOption, trimmed, type ExerciseOption, type Question } from '../question';
import { checkPlacement, type WordCrossSlot } from './word-cross-slot';

/** Words that cross each other on a board, solved one after the other. */
export interface WordCrossPackage {
  readonly rows: number;
  readonly columns: number;
  readonly words: readonly WordCrossExercise[];
}

export interface WordCrossExercise extends Question {
  readonly tiles: readonly ExerciseOption[];
  readonly slot: WordCrossSlot;
}

const required = (key: string, called = key) => under([key], orFail(trimmed, `交叉拼词缺少 ${called}`));
const whole = (key: string) => under([key], orFail(integer, `交叉拼词缺少整数 ${key}`));

const wordFields = object({
  lemma: orFail(matching(/^[a-z]{3,8}$/, 'a word of 3 to 8 letters'), '交叉拼词单词格式无效'),
  source_kind: orFail(oneOf('BOOK', 'LEVEL'), '交叉拼词单词格式无效'),
  wordRef: required('word_ref'),
  meaning: required('meaning', 'meaning_zh'),
  partOfSpeech: required('part_of_speech', 'part_of_speech_zh'),
});

const exerciseFields = object({
  type: orFail(oneOf('word_cross'), '交叉拼词练习无效'),
  word_refs: orFail(list(trimmed), '交叉拼词练习无效'),
  tiles: list(exerciseOption),
  id: required('exercise_id'),
  boardId: required('board_id'),
  instruction: required('instruction', 'instruction_zh'),
  prompt: required('prompt'),
});

const slotFields = object({
  fixed_tiles: orFail(list(object({ offset: whole('offset'), tile: required('tile_id') })), '交叉拼词固定字母无效'),
  length: whole('length'),
  exerciseId: required('exercise_id'),
  wordRef: required('word_ref'),
  row: whole('row'),
  column: whole('column'),
  direction: orFail(oneOf('HORIZONTAL', 'VERTICAL'), '交叉拼词方向无效'),
});

const boardFields = object({
  rows: whole('row_count'),
  columns: whole('column_count'),
  order: under(['exercise_order'], orFail(list(trimmed), '交叉拼词棋盘顺序或槽位无效')),
  slots: list(slotFields),
  id: required('board_id'),
});

const packageFields = object({
  words: list(wordFields),
  exercises: list(exerciseFields),
  board: boardFields,
  title: required('title', 'title_zh'),
});

const wordCounts: Readonly<Record<string, readonly [least: number, most: number]>> = {
  BEGINNER: [6, 7],
  INTERMEDIATE: [7, 9],
  ADVANCED: [9, 10],
};

/** Null when the book has none. One that can't be solved fails the whole book. */
export function parseWordCrossPackage(document: JsonObject): WordCrossPackage | null {
  const source = document.word_cross;
  if (source === undefined || source === null) return null;
  require(isJsonObject(source), '交叉拼词内容必须是对象');
  require(['2.9', '2.10', '2.11'].some((version) => version === document.schema_version), '交叉拼词学习内容版本无效');
  const { words, exercises, board } = packageFields(source);
  const { rows, columns, order, slots } = board;
  require(rows >= 1 && rows <= 9 && columns >= 1 && columns <= 9, '交叉拼词棋盘无效');
  const count = words.length;
  require(count > 0 && [exercises, slots, order].every(({ length }) => length === count), '交叉拼词内容未精确覆盖全部单词');
  const [least, most] = wordCounts[String(document.level).trim()] ?? [Infinity, 0];
  require(least <= count && count <= most, '交叉拼词数量与绘本等级不匹配');
  const lemmas = new Map(words.map(({ wordRef, lemma }) => [wordRef, lemma]));
  require(lemmas.size === count && new Set(lemmas.values()).size === count, '交叉拼词包含重复单词');

  const inOrder = order.map((id) => {
    const exercise = exercises.find((candidate) => candidate.id === id);
    const slot = slots.find(({ exerciseId }) => exerciseId === id);
    require(exercise && new Set(order).size === count, '交叉拼词顺序无效');
    require(slot, '交叉拼词槽位未覆盖全部练习');
    return readWord(exercise, slot, lemmas, board.id);
  });
  checkPlacement(board, inOrder);
  return { rows, columns, words: inOrder.map(({ question }) => question) };
}

function readWord(
  exercise: Read<typeof exerciseFields>,
  source: Read<typeof slotFields>,
  lemmas: ReadonlyMap<string, string>,
  boardId: string,
): { readonly lemma: string; readonly question: WordCrossExercise } {
  const { id, instruction, prompt, tiles, word_refs: refs } = exercise;
  const lemma = lemmas.get(refs[0] ?? '');
  require(refs.length === 1 && lemma && exercise.boardId === boardId && tiles.length === lemma.length, '交叉拼词练习引用无效');
  const distinct = new Set(tiles.map((tile) => tile.id)).size === tiles.length;
  require(distinct && tiles.every(({ text }) => /^[a-z]$/.test(text)), '交叉拼词字母块无效');
  const { row, column, length, direction, wordRef, fixed_tiles: fixed } = source;
  require(wordRef === refs[0] && length === lemma.length, '交叉拼词槽位与单词不一致');
  const slot = {
    row,
    column,
    length,
    down: direction === 'VERTICAL',
    fixed: new Map(fixed.map(({ offset, tile }) => [offset, tile])),
  };
  require(slot.fixed.size === fixed.length, '交叉拼词固定字母重复');
  require(fixed.every(({ tile }) => tiles.some((own) => own.id === tile)), '交叉拼词固定字母无效');
  return { lemma, question: { id, instruction, prompt, translation: null, lookupWords: [], tiles, slot } };
}

function require(condition: unknown, message: string): asserts condition {
  if (!condition) throw new FormatError(message);
}
