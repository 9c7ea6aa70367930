import { daysAfter } from './calendar';
import { statisticsModules } from './snapshot';

const noAnswers = {
  exerciseAttempts: 0,
  uniqueExercisesAttempted: 0,
  correctAttempts: 0,
  accuracy: null,
  scoreRate: null,
};

/** What the service answers of a child who has done nothing yet, for tests that change it. */
export function statisticsAnswer(days = 30, toDate = '2027-03-30') {
  const fromDate = daysAfter(toDate, 1 - days);
  return {
    schemaVersion: 1,
    timezone: 'Asia/Shanghai',
    asOf: `${toDate}T10:00:00.123456Z`,
    window: { days, fromDate, toDate },
    dataCoverage: { exerciseHistoryComplete: true, wordbookChangeHistoryComplete: true },
    summary: {
      currentWordbookWords: 0,
      totalExerciseAttempts: 0,
      uniqueExercisesAttempted: 0,
      correctAttempts: 0,
      accuracy: null,
      totalActiveDays: 0,
      currentStreakDays: 0,
      longestStreakDays: 0,
      activeBookCount: 1,
      totalModuleBadges: 0,
      totalFollowAlongBadges: 0,
      completedBadgeBooks: 0,
      totalContributionPoints: 0,
    },
    windowSummary: {
      activeDays: 0,
      exerciseAttempts: 0,
      correctAttempts: 0,
      accuracy: null,
      wordbookChanges: 0,
    },
    daily: Array.from({ length: days }, (_, index) => ({
      date: daysAfter(fromDate, index),
      active: false,
      exerciseAttempts: 0,
      correctAttempts: 0,
      wordbookChanges: 0,
      wordLookups: 0,
      audioTaps: { word: 0, original: 0, example: 0, listening: 0 },
      learningBookCount: 0,
      originalTypingAttempts: 0,
      followAlongRounds: 0,
      contributionPoints: 0,
      recordedTimes: {},
      firstRecordedAt: null,
    })),
    byModule: statisticsModules.map((moduleCode) => ({ moduleCode, ...noAnswers })),
    byBook: [bookAnswer()],
    contributionRules: {
      ordinaryPracticePointTenths: 10,
      originalTypingPointTenths: 100,
      followAlongPointTenths: 100,
      audioTapPointTenths: 5,
      wordbookChangePointTenths: 10,
      wordLookupPointTenths: 5,
    },
  };
}

function bookAnswer() {
  return {
    bookKey: 'the-red-kite',
    title: 'The Red Kite',
    coverUrl: null,
    lastActiveAt: '2027-03-20T10:00:00Z',
    ...noAnswers,
    currentRevisionExerciseCount: 4,
    currentRevisionAttemptedCount: 1,
    currentRevisionCoverage: 0.25,
    currentRevisionPassedCount: 1,
    moduleBadgeCount: 0,
    followAlongRounds: 0,
    followAlongBadgeAwardedAt: null,
    available: true,
    wordbookChanges: 0,
    moduleBadges: [
      {
        moduleCode: 'WORD_MATCH',
        title: '中英配对',
        group: 'WORD_PRACTICE',
        supported: true,
        requiredExerciseCount: 4,
        passedExerciseCount: 1,
        awarded: false,
        awardedAt: null,
      },
    ],
    moduleStatistics: [
      {
        moduleCode: 'WORD_MATCH',
        ...noAnswers,
        lastAttemptedAt: null,
        lastDurationMs: null,
        firstAttemptCorrectCount: 0,
        firstAttemptAccuracy: null,
      },
    ],
  };
}
