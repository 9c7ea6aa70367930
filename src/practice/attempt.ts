import { FormatError } from '../base/errors';
import {
  flag,
  isJsonObject,
  list,
  looseInteger,
  looseText,
  object,
  optional,
  orElse,
  orFail,
  readUtcTimestamp,
  text,
  type JsonObject,
  type Reader,
} from '../base/json';
import { parseModuleBadgeAward, type ModuleBadgeAward } from './badges';

/** The id of an option, ids in their order, or what was typed for each sentence. */
export type AnswerValue = string | readonly string[] | OriginalTypingAnswer;

interface OriginalTypingAnswer {
  readonly durationMs: number | null;
  /** By the ids of the sentences. */
  readonly sentences: Readonly<Record<string, string>>;
}

interface SentenceResult {
  readonly sentenceId: string;
  readonly correct: boolean;
  readonly expected: string | null;
}

/** What the service says of one answer. */
export interface ExerciseAttemptResult {
  readonly attemptId: number;
  readonly exerciseId: string;
  readonly correct: boolean;
  readonly score: number;
  readonly maxScore: number;
  readonly correctAnswer: AnswerValue | null;
  readonly explanation: string | null;
  readonly submittedAt: Date | null;
  readonly durationMs: number | null;
  readonly sentenceResults: readonly SentenceResult[];
  readonly moduleBadge: ModuleBadgeAward | null;
}

const wholeNumber = orFail(
  optional((value): number => {
    if (!Number.isInteger(value)) throw new FormatError('expected a whole number');
    return value as number;
  }),
  '数字字段格式不合法',
);

const parseSentenceResults: Reader<readonly SentenceResult[]> = orFail((value, path) => {
  const results = orElse(list(object({ sentenceId: looseText, correct: flag, expected: optional(text) })), [])(value, path).map(
    (result) => ({ ...result, sentenceId: result.sentenceId.trim() }),
  );
  const ids = new Set(results.map(({ sentenceId }) => sentenceId));
  if (ids.has('') || ids.size !== results.length) throw new FormatError('expected one result for each sentence');
  return results;
}, '逐句判题结果格式不合法');

const looseNumber: Reader<number> = (value) => {
  const read = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : 0;
};

/** Null for a value that is no answer. */
export const decodeExerciseAnswer: Reader<AnswerValue | null> = (value) => {
  if (typeof value === 'string') return value.trim() || null;
  if (Array.isArray(value)) return value.every((part) => typeof part === 'string') ? value.map((part) => part.trim()) : null;
  return isJsonObject(value) ? typedStory(value) : null;
};

function typedStory({ durationMs = null, sentences }: JsonObject): OriginalTypingAnswer | null {
  const soundTime = durationMs === null || (Number.isInteger(durationMs) && (durationMs as number) >= 0);
  if (!soundTime || !isJsonObject(sentences)) return null;
  const entries = Object.entries(sentences).map(([id, typed]) => [id.trim(), typed] as const);
  const ids = new Set(entries.map(([id]) => id));
  const sound =
    ids.size > 0 && ids.size === entries.length && !ids.has('') && entries.every(([, typed]) => typeof typed === 'string');
  return sound
    ? { durationMs: durationMs as number | null, sentences: Object.fromEntries(entries) as Record<string, string> }
    : null;
}

export const parseExerciseAttemptResult: Reader<ExerciseAttemptResult> = object({
  attemptId: looseInteger,
  exerciseId: looseText,
  correct: (value) => value === true,
  score: looseNumber,
  maxScore: looseNumber,
  correctAnswer: decodeExerciseAnswer,
  explanation: optional(looseText),
  submittedAt: readUtcTimestamp,
  durationMs: wholeNumber,
  sentenceResults: parseSentenceResults,
  moduleBadge: parseModuleBadgeAward,
});
