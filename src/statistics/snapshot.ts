import { faultAt, optional, under, type Read } from '../base/json';
import { parsePracticeModuleCode, moduleCodes } from '../practice/modules';
import { answerFields } from './book-statistics';
import { audioTapFields, readContributionPoints, fields } from './field-readers';

const { count, ratio, flag, instant, day } = fields;

/** Questions about a story have no place in the statistics. */
export const statisticsModules = moduleCodes.filter((code) => code !== 'READING_COMPREHENSION');

export const statisticsWindow = fields.object({
  days: (value, path) => {
    const days = count(value, path);
    if (days !== 30 && days !== 90) throw faultAt(path, '学习统计窗口不受支持');
    return days;
  },
  fromDate: day,
  toDate: day,
});

export type StatisticsWindow = Read<typeof statisticsWindow>;
export type WindowDays = StatisticsWindow['days'];

const recordedTimes = fields.object({ first: optional(instant), last: optional(instant) });

/** The same, in answers without `recordedTimes`. */
const ownTimes = fields.object({
  first: under(['firstRecordedAt'], optional(instant)),
  last: under(['lastRecordedAt'], optional(instant)),
});

const dayFields = fields.object({
  active: flag,
  recordedTimes: (value, path) => (value === undefined ? null : recordedTimes(value, path)),
  date: day,
  exerciseAttempts: count,
  correctAttempts: count,
  wordbookChanges: count,
  wordLookups: count,
  audioTaps: fields.object(audioTapFields),
  learningBookCount: count,
  originalTypingAttempts: count,
  followAlongRounds: count,
  contributionTenths: under(['contributionPoints'], readContributionPoints),
});

/** What a child did on one day. */
export const dailyLearningRecord = (value: unknown, path?: string) => {
  const { recordedTimes: given, ...record } = dayFields(value, path);
  const times = given ?? ownTimes(value, path);
  if (!given && !record.active && (times.first ?? times.last) !== null) throw faultAt(path, '学习统计每日记录时间不一致');
  return { ...record, ...times };
};

export type DailyLearningRecord = Read<typeof dailyLearningRecord>;

export const statisticsSummary = fields.object({
  currentWordbookWords: count,
  totalExerciseAttempts: count,
  uniqueExercisesAttempted: count,
  correctAttempts: count,
  accuracy: ratio,
  totalActiveDays: count,
  currentStreakDays: count,
  longestStreakDays: count,
  activeBookCount: count,
  totalModuleBadges: count,
  totalFollowAlongBadges: count,
  completedBadgeBooks: count,
  totalContributionTenths: under(['totalContributionPoints'], readContributionPoints),
  hasReadingRecords: (value, path) => value !== undefined && flag(value, path),
  scoreRate: ratio,
});

export type StatisticsSummary = Read<typeof statisticsSummary>;

export const statisticsWindowSummary = fields.object({
  activeDays: count,
  exerciseAttempts: count,
  correctAttempts: count,
  accuracy: ratio,
  scoreRate: ratio,
  wordbookChanges: count,
});

export type StatisticsWindowSummary = Read<typeof statisticsWindowSummary>;

export const moduleStatistics = fields.object({
  module: under(['moduleCode'], parsePracticeModuleCode),
  ...answerFields,
  scoreRate: ratio,
});

export type ModuleStatistics = Read<typeof moduleStatistics>;

export const contributionRules = fields.object({
  ordinaryPracticePointTenths: count,
  originalTypingPointTenths: count,
  followAlongPointTenths: count,
  audioTapPointTenths: count,
  wordbookChangePointTenths: count,
  wordLookupPointTenths: count,
});

/** What one thing of each kind earns, in tenths of a point. */
export type ContributionRules = Read<typeof contributionRules>;
