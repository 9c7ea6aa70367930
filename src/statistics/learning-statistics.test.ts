import { expect, test } from 'vitest';
import { parseLearningStatistics } from './learning-statistics';
import { statisticsAnswer } from './test-statistics';

type Answer = ReturnType<typeof statisticsAnswer>;

/** The answer with other figures in one place. */
function changed(place: (answer: Answer) => object | undefined, figures: object): Answer {
  const answer = statisticsAnswer();
  Object.assign(place(answer) ?? {}, figures);
  return answer;
}

const all = (answer: Answer) => answer;
const window = (answer: Answer) => answer.window;
const summary = (answer: Answer) => answer.summary;
const recent = (answer: Answer) => answer.windowSummary;
const day = (answer: Answer) => answer.daily[3];
const book = (answer: Answer) => answer.byBook[0];
const badge = (answer: Answer) => answer.byBook[0]?.moduleBadges[0];

/** Three answers to exercises, one of them right. */
const answered = { exerciseAttempts: 3, uniqueExercisesAttempted: 3, correctAttempts: 1, accuracy: 0.3333 };
const at = '2027-03-20T10:00:00Z';

const withModule = (figures: object) =>
  changed(book, { ...answered, moduleStatistics: [{ ...statisticsAnswer().byBook[0]?.moduleStatistics[0], ...figures }] });

test('an answer that holds together is read as it is meant', () => {
  // Half past seven in the morning, in Shanghai.
  const time = '2027-03-03T23:30:00Z';
  const answer = changed(day, {
    wordLookups: 1,
    active: true,
    contributionPoints: 0.5,
    recordedTimes: { first: time, last: time },
  });
  answer.windowSummary.activeDays = 1;
  answer.summary.totalContributionPoints = 12.3;
  const snapshot = parseLearningStatistics(answer);
  expect(snapshot.summary).toMatchObject({ totalContributionTenths: 123, hasReadingRecords: false });
  expect(snapshot.daily[3]).toMatchObject({ date: '2027-03-04', contributionTenths: 5, active: true });
  expect(snapshot.asOf % 1_000_000).toBe(123_456);
});

test.each<[fault: string, Answer]>([
  ['Unsupported statistics schema', changed(all, { schemaVersion: '2' })],
  ['Invalid statistics timezone contract', changed(all, { timezone: 'Europe/Berlin' })],
  ['Invalid statistics timezone', changed(all, { schemaVersion: 2, timezone: 'GMT' })],
  ['Invalid statistics timezone', changed(all, { schemaVersion: 2, timezone: 'Moon/Base' })],
  ['Statistics window and account timezone disagree', changed(all, { schemaVersion: 2, timezone: 'Pacific/Kiritimati' })],
  ['asOf 格式不合法', changed(all, { asOf: '2027-03-30T10:00:00' })],
  ['学习统计每日数据数量不合法', changed(all, { daily: [] })],
  ['学习统计窗口不受支持', changed(window, { days: 7 })],
  ['学习统计窗口日期不连续', changed(window, { toDate: '2027-03-31' })],
  ['correctAttempts 格式不合法', changed(summary, { correctAttempts: 1.5 })],
  ['summary.accuracy 比例不一致', changed(summary, { accuracy: 0 })],
  ['学习统计累计摘要不一致', changed(summary, { currentStreakDays: 1 })],
  ['学习统计累计摘要不一致', changed(summary, { activeBookCount: 0 })],
  ['学习统计窗口摘要与每日数据不一致', changed(recent, { activeDays: 1 })],
  ['date 格式不合法', changed(day, { date: '2027-02-30' })],
  ['音频次数无效', changed(day, { audioTaps: { word: -1 } })],
  ['学习点数无效', changed(day, { contributionPoints: 12.34 })],
  ['学习统计每日记录时间不一致', changed(day, { recordedTimes: undefined, firstRecordedAt: at })],
  ['学习统计每日记录时间不一致', changed(day, { recordedTimes: { first: at, last: at } })],
  ['学习统计每日数据不一致', changed(day, { wordLookups: 1 })],
  ['学习统计每日数据不一致', changed(day, { exerciseAttempts: 5, active: true, contributionPoints: 4.5 })],
  ['学习统计练习栏目数量不一致', changed(all, { byModule: [] })],
  ['学习统计练习栏目顺序不一致', changed(all, { byModule: statisticsAnswer().byModule.toReversed() })],
  ['不支持的学习模块代码', changed((answer) => answer.byModule[0], { moduleCode: 'word_match' })],
  ['title 格式不合法', changed(book, { title: ' ' })],
  ['byBook.accuracy 比例不一致', changed(book, { ...answered, accuracy: 0.33 })],
  ['byBook 作答数量不一致', changed(book, { correctAttempts: 1 })],
  ['学习统计绘本覆盖数量不一致', changed(book, { currentRevisionPassedCount: 2 })],
  ['全文跟读勋章数据不一致', changed(book, { followAlongBadgeAwardedAt: at })],
  ['模块勋章进度不合法', changed(badge, { requiredExerciseCount: 0, passedExerciseCount: 0 })],
  ['模块勋章进度不合法', changed(badge, { title: 'Word matching' })],
  ['学习统计首答数量不一致', withModule({ firstAttemptCorrectCount: 1 })],
  ['学习统计打字用时与模块不一致', withModule({ ...answered, firstAttemptCorrectCount: null, lastDurationMs: 5 })],
  ['学习统计模块累计数据不一致', withModule({ ...answered, firstAttemptCorrectCount: null, lastAttemptedAt: at })],
])('one figure that breaks a rule refuses the whole answer: %s', (fault, answer) => {
  expect(() => parseLearningStatistics(answer)).toThrow(expect.objectContaining({ message: fault }));
});
