import { FormatError } from '../base/errors';
import {
  filledText,
  isJsonObject,
  list,
  looseText,
  object,
  orFail,
  textIfAny,
  type JsonObject,
  type Read,
  type Reader,
} from '../base/json';
import type { WordToken } from '../ui/word-tokens';

/** White space around a text is left out. */
export const trimmed: Reader<string> = (value, path) => filledText(looseText(value).trim(), path);

export const exerciseOption = orFail(object({ id: trimmed, text: trimmed }), '练习选项缺少 id 或 text');

export type ExerciseOption = Read<typeof exerciseOption>;

/** What is asked, whatever the way of answering. */
export interface Question {
  readonly id: string;
  readonly instruction: string;
  /** A word, or a sentence with "_____" where something is missing. */
  readonly prompt: string;
  readonly translation: string | null;
  /** The words of the prompt that can be looked up by their places in the book; null when any word can. */
  readonly lookupWords: readonly WordToken<string>[] | null;
}

const questionFields = object({ exercise_id: trimmed, instruction: trimmed });

export const question = orFail((value, path): Question => {
  const { exercise_id: id, instruction } = questionFields(value, path);
  return { id, instruction, prompt: textIfAny((value as JsonObject).prompt) ?? '', translation: null, lookupWords: [] };
}, '练习缺少必填文本');

/** The exercises that stand at this place of a book's study material; null when the book has none. */
export function exercisesAt(document: JsonObject, ...path: readonly string[]): readonly JsonObject[] | null {
  let section: unknown = document;
  for (const key of path) section = isJsonObject(section) ? section[key] : undefined;
  if (!isJsonObject(section) || !Array.isArray(section.exercises) || section.exercises.length === 0) return null;
  if (!section.exercises.every(isJsonObject)) throw new FormatError('练习数据包含无效或重复题目');
  return section.exercises;
}

/** Each option can be named in an answer. */
export function optionsBetween(least: number, most: number): Reader<readonly ExerciseOption[]> {
  return (value, path) => {
    const options = list(exerciseOption)(value, path);
    if (options.length < least || options.length > most) throw new FormatError(`练习选项数量应为 ${least}—${most}`);
    if (new Set(options.map(({ id }) => id)).size !== options.length) throw new FormatError('练习选项或学习项引用无效');
    return options;
  };
}
