import { FormatError } from '../base/errors';
import { flag, integer, looseText, object, optional, orFail, type Read, type Reader } from '../base/json';
import { groupOfModule, moduleCode, type ModuleCode } from './modules';

/** How far a child is with one kind of exercise in one book. */
export interface ModuleBadgeProgress {
  readonly module: ModuleCode;
  /** False for a kind that counts towards no badge in this book. */
  readonly supported: boolean;
  readonly requiredExerciseCount: number;
  readonly passedExerciseCount: number;
  readonly awardedAt: Date | null;
  readonly seen: boolean;
}

const time: Reader<Date> = (value, path) => {
  const read = new Date(looseText(value));
  if (typeof value !== 'string' || Number.isNaN(read.getTime())) throw new FormatError(`${path}: expected a time`);
  return read;
};

const progressFields = object({
  moduleCode,
  group: looseText,
  supported: flag,
  requiredExerciseCount: integer,
  passedExerciseCount: integer,
  awarded: flag,
  awardedAt: optional(time),
  seen: flag,
});

export const badgeProgress: Reader<ModuleBadgeProgress> = (value, path) => {
  const { moduleCode: module, group, awarded, ...progress } = progressFields(value, path);
  const { supported, requiredExerciseCount: required, passedExerciseCount: passed, awardedAt, seen } = progress;
  const sound =
    group === groupOfModule(module) &&
    passed >= 0 &&
    passed <= required &&
    (!supported || required > 0) &&
    awarded === (awardedAt !== null) &&
    (awarded || !seen);
  if (!sound) throw new FormatError('模块勋章进度响应格式不合法');
  return { module, ...progress };
};

const awardFields = object({
  moduleCode,
  awardedAt: time,
  newlyAwarded: (value) => value === true,
  bookAwardedCount: integer,
  bookTotalCount: integer,
});

/** A badge that an answer has earned. */
export type ModuleBadgeAward = Read<typeof awardFields>;

export const badgeAward: Reader<ModuleBadgeAward | null> = orFail(
  optional((value, path) => {
    const award = awardFields(value, path);
    const { bookAwardedCount: awarded, bookTotalCount: total } = award;
    if (awarded < 1 || awarded > total || total > 13) throw new FormatError('expected the badges of one book');
    return award;
  }),
  '模块勋章发放结果不合法',
);
