import { expect, test, vi } from 'vitest';
import { testCore } from '../foundation/test-core';
import { LearningStatisticsApi } from './learning-statistics-api';
import { StatisticsContentState } from './statistics-content-state';
import { statisticsAnswer } from './test-statistics';

function ownStatistics(flushActivity = async () => undefined as void) {
  const answers: Parameters<typeof testCore>[0] = {
    'GET /api/v1/learning/statistics': ({ query }) => statisticsAnswer(Number(query.get('days'))),
  };
  const { core, requests } = testCore(answers);
  const api = new LearningStatisticsApi({ ...core, flushActivity });
  const content = new StatisticsContentState(api, () => undefined);
  const shown = () => [content.selectedWindowDays.get(), content.state.get().content?.window.days];
  return { content, answers, requests, shown };
}

test('the days that were chosen last are shown, whichever answer comes last', async () => {
  const { content, answers, shown } = ownStatistics();
  await content.loadStatisticsForWindow();
  let arrive: () => void = () => undefined;
  const slow = new Promise<void>((resolve) => (arrive = resolve));
  answers['GET /api/v1/learning/statistics'] = async ({ query }) => {
    if (query.get('days') === '90') await slow;
    return statisticsAnswer(Number(query.get('days')));
  };
  void content.selectStatisticsWindow(90);
  expect(shown()).toEqual([90, 30]);
  void content.selectStatisticsWindow(30);
  arrive();
  await vi.waitFor(() => expect(content.state.get().loading).toBe(false));
  expect(shown()).toEqual([30, 30]);

  void content.selectStatisticsWindow(90);
  await vi.waitFor(() => expect(shown()).toEqual([90, 90]));
  answers['GET /api/v1/learning/statistics'] = () => new Response(null, { status: 500 });
  void content.selectStatisticsWindow(30);
  expect(shown()).toEqual([30, 30]);
  await vi.waitFor(() => expect(content.state.get().failure).toMatchObject({ status: 500 }));
  expect(shown()).toEqual([30, 30]);
});

test('when the chosen days can not be loaded, the choice returns to those that are shown', async () => {
  const { content, answers, shown } = ownStatistics();
  await content.loadStatisticsForWindow();
  answers['GET /api/v1/learning/statistics'] = () => new Response(null, { status: 500 });
  void content.selectStatisticsWindow(90);
  await vi.waitFor(() => expect(shown()).toEqual([30, 30]));
});

test('a user’s own figures wait until what was just heard is sent, but not for long', async () => {
  vi.useFakeTimers();
  const { content, requests } = ownStatistics(() => new Promise(() => undefined));
  void content.loadStatisticsForWindow();
  await vi.advanceTimersByTimeAsync(1_900);
  expect(requests).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  expect(requests).toHaveLength(1);
  vi.useRealTimers();
});

test('families outside China have days of their own, so an answer with the days of China is refused', async () => {
  const { core, requests } = testCore({ '*': () => statisticsAnswer() });
  const api = new LearningStatisticsApi({ ...core, region: 'GLOBAL', flushActivity: async () => undefined });
  await expect(api.fetchLearningStatistics(30)).rejects.toThrow('GLOBAL statistics require v2');
  expect(requests[0]?.path).toBe('/api/v2/learning/statistics');
});

test('the log of a day belongs to the figures that are shown', async () => {
  const { content, answers } = ownStatistics();
  await content.loadStatisticsForWindow();
  const snapshot = content.state.get().content;
  if (!snapshot) throw new Error('There are no figures');
  const taps = { word: 0, original: 2, example: 0, listening: 0 };
  const counts = {
    exerciseAttempts: 0,
    correctAttempts: 0,
    wordAdditions: 0,
    wordRemovals: 0,
    followAlongRounds: 0,
    wordLookups: 0,
  };
  const figures = { ...counts, audioTaps: taps, contributionPoints: 1 };
  const group = { ...figures, bookKey: null, groupKey: '', title: '词典', uniqueExercises: 0, badgesAwarded: 0, modules: [] };
  const page = {
    timezone: 'Asia/Shanghai',
    summary: { ...figures, learningBookCount: 0 },
    groups: [group],
    wordbookHistoryComplete: true,
  };
  const logOf = (change: object) => {
    answers['GET /api/v1/learning/statistics/daily-log'] = ({ query }) => ({
      ...page,
      date: query.get('date'),
      asOf: query.get('asOf'),
      ...change,
    });
    return content.fetchDailyLog(snapshot, '2027-03-04', null);
  };
  expect(await logOf({ asOf: '2027-03-30T18:00:00.123456+08:00' })).toMatchObject({
    next: null,
    items: [{ contributionTenths: 10 }],
  });
  for (const [fault, change] of [
    ['日志日期与请求不一致', { date: '2027-03-05' }],
    ['日志日期与请求不一致', { asOf: '2027-03-30T10:00:00.123Z' }],
    ['日志文本无效', { nextCursor: ' ' }],
    ['日志作答统计无效', { summary: { ...page.summary, correctAttempts: 1 } }],
    ['绘本日志统计无效', { groups: [{ ...group, uniqueExercises: 1 }] }],
    ['wordLookups 无效', { groups: [{ ...group, wordLookups: -1 }] }],
    ['GLOBAL statistics require v2', { schemaVersion: 2 }],
  ] as const) {
    await expect(logOf(change), fault).rejects.toThrow(fault);
  }
});
