import { FormatError } from '../base/errors';
import {
  faultAt,
  ifReadable,
  looseInteger,
  looseText,
  object,
  optional,
  orFail,
  time,
  type Read,
  type Reader,
} from '../base/json';
import { moduleCodes, parsePracticeModuleCode, modules, type LearningModuleCode } from './modules';

/** How far a child is with one kind of exercise in one book. */
export interface ModuleBadgeProgress {
  readonly module: LearningModuleCode;
  /** False for a kind that counts towards no badge in this book. */
  readonly supported: boolean;
  readonly requiredExerciseCount: number;
  readonly passedExerciseCount: number;
  readonly awardedAt: Date | null;
  readonly seen: boolean;
}

const isTrue: Reader<boolean> = (value) => value === true;

const progressFields = object({
  moduleCode: parsePracticeModuleCode,
  group: looseText,
  supported: isTrue,
  requiredExerciseCount: looseInteger,
  passedExerciseCount: looseInteger,
  awarded: isTrue,
  awardedAt: ifReadable(time),
  seen: isTrue,
});

export const parseModuleBadgeProgress: Reader<ModuleBadgeProgress> = (value, path) => {
  const { moduleCode: module, group, awarded, ...progress } = progressFields(value, path);
  const { supported, requiredExerciseCount: required, passedExerciseCount: passed, awardedAt, seen } = progress;
  const sound =
    group.trim() === modules[module].group &&
    passed >= 0 &&
    passed <= required &&
    (!supported || required > 0) &&
    awarded === (awardedAt !== null) &&
    (awarded || !seen);
  if (!sound) throw faultAt(path, '模块勋章进度不合法');
  return { module, ...progress };
};

const awardFields = object({
  moduleCode: parsePracticeModuleCode,
  awardedAt: time,
  newlyAwarded: isTrue,
  bookAwardedCount: looseInteger,
  bookTotalCount: looseInteger,
});

/** A badge that an answer has earned. */
export type ModuleBadgeAward = Read<typeof awardFields>;

export const parseModuleBadgeAward: Reader<ModuleBadgeAward | null> = orFail(
  optional((value, path) => {
    const award = awardFields(value, path);
    const { bookAwardedCount: awarded, bookTotalCount: total } = award;
    if (awarded < 1 || awarded > total || total > moduleCodes.length) throw new FormatError('expected the badges of one book');
    return award;
  }),
  '模块勋章发放结果不合法',
);
