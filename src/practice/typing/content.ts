import { FormatError } from '../../base/errors';
import {
  anything,
  filledText,
  integer,
  isJsonObject,
  list,
  matching,
  object,
  oneOf,
  orFail,
  positiveInteger,
  type JsonObject,
} from '../../base/json';
import { trimmed } from '../question';
import { lengthOf } from './comparison';

/** A story to be typed. */
export interface OriginalTypingExercise {
  readonly id: string;
  readonly instruction: string;
  readonly totalChars: number;
  readonly sentences: readonly OriginalTypingSentence[];
}

export interface OriginalTypingSentence {
  readonly id: string;
  readonly pageNumber: number;
  readonly text: string;
  readonly translation: string;
}

const sentence = orFail((value, path): OriginalTypingSentence => {
  const read = sentenceFields(value, path);
  const length = lengthOf(read.text_en);
  if (length === 0 || length > 500) throw new FormatError(`${path}: expected a sentence of 1 to 500 signs`);
  return { id: read.sentence_id, pageNumber: read.page_number, text: read.text_en, translation: read.translation };
}, '原文打字句子格式无效');

const sentenceFields = object({
  sentence_id: (value, path) => matching(/^page_\d{3}_sentence_\d{3}$/, 'the place of a sentence')(trimmed(value, path), path),
  page_number: positiveInteger,
  text_en: filledText,
  translation: filledText,
});

const exerciseFields = orFail(
  object({
    exercise_id: oneOf('original_typing_001'),
    type: oneOf('text_typing'),
    instruction: trimmed,
    sentence_count: positiveInteger,
    total_chars: integer,
    sentences: list(anything),
  }),
  '原文打字练习格式无效',
);

/** Null when the book has none. */
export function parseOriginalTypingPackage(document: JsonObject): OriginalTypingExercise | null {
  const source = document.original_typing;
  if (source === undefined || source === null) return null;
  const isKnown = ['2.10', '2.11'].some((version) => version === document.schema_version);
  if (!isKnown || !isJsonObject(source)) throw new FormatError('原文打字内容版本无效');
  if (!isJsonObject(source.exercise)) throw new FormatError('原文打字内容缺少练习');
  const { exercise_id: id, instruction, sentence_count: count, total_chars: totalChars } = exerciseFields(source.exercise);
  const sentences = list(sentence)(source.exercise.sentences, 'sentences');
  const covered =
    sentences.length === count &&
    new Set(sentences.map((each) => each.id)).size === count &&
    sentences.reduce((sum, { text }) => sum + lengthOf(text), 0) === totalChars;
  if (!covered) throw new FormatError('原文打字句子未精确覆盖');
  return { id, instruction, totalChars, sentences };
}
