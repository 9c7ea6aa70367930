import { faultAt, optional, under, type Read, type Reader } from '../base/json';
import {
  aList,
  anObject,
  audioTapFields,
  calendarDay,
  readContributionPoints,
  field,
  filled,
  listsOf,
  moment,
  natural,
  objectsOf,
  statisticsContract,
} from './field-readers';

const count = field(natural, (name) => `${name} 无效`);
const filledText = field(filled, '日志文本无效');
const anyText = (value: unknown) => (typeof value === 'string' ? value : undefined);
const object = objectsOf(field(anObject, '日志对象无效'));
const list = listsOf(field(aList, '日志列表无效'));

/** Refuses a record whose figures don't agree. */
function sound<T>(read: Reader<T>, fault: string, holds: (record: T) => boolean): Reader<T> {
  return (value, path) => {
    const record = read(value, path);
    if (!holds(record)) throw faultAt(path, fault);
    return record;
  };
}

const activity = {
  wordAdditions: count,
  wordRemovals: count,
  followAlongRounds: count,
  wordLookups: count,
  audioTaps: object(audioTapFields),
};

const parseDailyLogSummary = sound(
  object({
    learningBookCount: count,
    exerciseAttempts: count,
    correctAttempts: count,
    ...activity,
    contributionPoints: readContributionPoints,
  }),
  '日志作答统计无效',
  (day) => day.exerciseAttempts >= day.correctAttempts,
);

const answers = { exerciseAttempts: count, uniqueExercises: count, correctAttempts: count };

const answersAgree = (row: Readonly<Record<keyof typeof answers, number>>) =>
  row.exerciseAttempts >= Math.max(row.correctAttempts, row.uniqueExercises);

const parseDailyLogModuleRow = sound(
  object({
    code: filledText,
    title: filledText,
    ...answers,
    scoreRate: optional(field((value) => (typeof value === 'number' ? value : undefined), '模块日志统计无效')),
  }),
  '模块日志统计无效',
  (row) => answersAgree(row) && (row.scoreRate === null || (row.scoreRate >= 0 && row.scoreRate <= 1)),
);

export type DailyLogModuleRow = Read<typeof parseDailyLogModuleRow>;

const parseDailyLogGroup = sound(
  object({
    /** Null for what belongs to no book. */
    bookKey: optional(field(anyText, '日志文本无效')),
    groupKey: field(anyText, '日志文本无效'),
    title: filledText,
    ...answers,
    ...activity,
    badgesAwarded: count,
    contributionTenths: under(['contributionPoints'], readContributionPoints),
    modules: list(parseDailyLogModuleRow),
  }),
  '绘本日志统计无效',
  answersAgree,
);

/** What a child did on one day with one book, with the dictionary or with the wordbook. */
export type DailyLogGroup = Read<typeof parseDailyLogGroup>;

const pageFields = object({
  date: field(calendarDay, '日志日期无效'),
  asOf: field(moment, '日志时间无效'),
  summary: parseDailyLogSummary,
  items: under(['groups'], list(parseDailyLogGroup)),
  next: under(['nextCursor'], optional(filledText)),
  wordbookHistoryComplete: field(
    (value) => (typeof value === 'boolean' ? value : undefined),
    (name) => `${name} 无效`,
  ),
});

/** A part of the log of one day. */
export type DailyLearningLogPage = Read<typeof statisticsContract> & Read<typeof pageFields>;

export const parseDailyLearningLogPage: Reader<DailyLearningLogPage> = (value, path) => ({
  ...statisticsContract(value, path),
  ...pageFields(value, path),
});
