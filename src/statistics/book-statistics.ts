import { faultAt, looseText, optional, text as anyText, under, type Read, type Reader } from '../base/json';
import { parseModuleBadgeProgress, type ModuleBadgeProgress } from '../practice/badges';
import { parsePracticeModuleCode, modules, type LearningModuleCode } from '../practice/modules';
import { aList, field, fields, listsOf } from './field-readers';

const { count, ratio, flag, text, instant } = fields;

const titled = fields.object({ title: looseText });

const moduleBadge: Reader<ModuleBadgeProgress> = (value, path) => {
  const { title } = titled(value, path);
  const badge = parseModuleBadgeProgress(value, path);
  if (title.trim() !== modules[badge.module].recordedAs) throw faultAt(path, '模块勋章进度不合法');
  return badge;
};

/** The answers to some exercises: those of one kind, or of one book. */
export const answerFields = {
  exerciseAttempts: count,
  uniqueExercisesAttempted: count,
  correctAttempts: count,
  accuracy: ratio,
};

/** One kind of exercise in one book. */
const moduleExerciseStats = fields.object({
  module: under(['moduleCode'], parsePracticeModuleCode),
  ...answerFields,
  scoreRate: ratio,
  lastAttemptedAt: optional(instant),
  lastDurationMs: optional(count),
  firstAttemptCorrectCount: optional(count),
  firstAttemptAccuracy: ratio,
});

export type ModuleExerciseStats = Read<typeof moduleExerciseStats>;

function oneForEachModule<T extends { readonly module: LearningModuleCode }>(row: Reader<T>, name: string): Reader<readonly T[]> {
  const read = listsOf(field(aList, `${name}格式不合法`))(row);
  return (value, path) => {
    const rows = read(value, path);
    if (new Set(rows.map(({ module }) => module)).size < rows.length) throw faultAt(path, `${name}包含重复模块`);
    return rows;
  };
}

export const bookStatistics = fields.object({
  bookKey: text,
  title: text,
  coverUrl: optional(anyText),
  lastActiveAt: instant,
  ...answerFields,
  currentRevisionExerciseCount: count,
  currentRevisionAttemptedCount: count,
  currentRevisionCoverage: ratio,
  currentRevisionPassedCount: count,
  moduleBadgeCount: count,
  followAlongRounds: count,
  followAlongBadgeAwardedAt: optional(instant),
  available: flag,
  scoreRate: ratio,
  wordbookChanges: count,
  moduleBadges: oneForEachModule(moduleBadge, '绘本模块勋章列表'),
  moduleStatistics: oneForEachModule(moduleExerciseStats, '绘本模块统计列表'),
});

export type BookStatistics = Read<typeof bookStatistics>;
