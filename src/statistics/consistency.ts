import { FormatError } from '../base/errors';
import type { BookStatistics, ModuleExerciseStats } from './book-statistics';
import { calendarOf, daysAfter, type Instant } from './calendar';
import { tapsIn } from './field-readers';
import {
  statisticsModules,
  type DailyLearningRecord,
  type ModuleStatistics,
  type StatisticsSummary,
  type StatisticsWindow,
  type StatisticsWindowSummary,
} from './snapshot';

/** What is said when a rule is broken, and the rule. */
type Rule<T> = readonly [fault: string, holds: (value: T) => boolean];

/** The first rule that is broken refuses the whole answer, because its figures stand side by side and must agree. */
function demand<T>(value: T, rules: readonly Rule<T>[]): void {
  for (const [fault, holds] of rules) if (!holds(value)) throw new FormatError(fault);
}

const isRate = (rate: number | null, part: number, whole: number): boolean =>
  whole === 0 ? rate === null : rate !== null && Math.abs(rate - part / whole) <= 0.000_11;

interface Answers {
  readonly exerciseAttempts: number;
  readonly uniqueExercisesAttempted: number;
  readonly correctAttempts: number;
  readonly accuracy: number | null;
}

const answerRules = (name: string): readonly Rule<Answers>[] => [
  [`${name} 作答数量不一致`, (row) => row.exerciseAttempts >= Math.max(row.correctAttempts, row.uniqueExercisesAttempted)],
  [`${name}.accuracy 比例不一致`, (row) => isRate(row.accuracy, row.correctAttempts, row.exerciseAttempts)],
];

const moduleRules: readonly Rule<ModuleStatistics>[] = [
  ...answerRules('byModule'),
  ['学习统计练习栏目得分不一致', (row) => (row.scoreRate !== null) === row.exerciseAttempts > 0],
];

export function checkStatisticsModules(byModule: readonly ModuleStatistics[]): void {
  demand(byModule, [['学习统计练习栏目数量不一致', ({ length }) => length === statisticsModules.length]]);
  byModule.forEach((row, index) => {
    demand(row, [['学习统计练习栏目顺序不一致', ({ module }) => module === statisticsModules[index]], ...moduleRules]);
  });
}

interface Figures {
  readonly timezone: string;
  readonly asOf: Instant;
  readonly window: StatisticsWindow;
  readonly daily: readonly DailyLearningRecord[];
  readonly summary: StatisticsSummary;
  readonly windowSummary: StatisticsWindowSummary;
  readonly byBook: readonly BookStatistics[];
}

export function checkStatisticsConsistency(figures: Figures): void {
  const { window, daily, summary, windowSummary, byBook } = figures;
  demand(window, [['学习统计窗口日期不连续', ({ days, fromDate, toDate }) => daysAfter(fromDate, days - 1) === toDate]]);
  const dayRules = dayRulesOf(figures);
  daily.forEach((record, index) => demand({ ...record, index }, dayRules));
  demand({ ...summary, exerciseAttempts: summary.totalExerciseAttempts, books: byBook.length }, summaryRules);
  demand({ ...windowSummary, uniqueExercisesAttempted: 0 }, [...answerRules('windowSummary'), ...windowRulesOf(daily)]);
  for (const book of byBook) checkBook(book);
}

function dayRulesOf({ timezone, asOf, window }: Figures): readonly Rule<DailyLearningRecord & { readonly index: number }>[] {
  const dayOf = calendarOf(timezone);
  return [
    [
      '学习统计每日记录时间不一致',
      ({ date, first, last }) =>
        first === null || last === null
          ? first === last
          : first <= last && last <= asOf && dayOf(first) === date && dayOf(last) === date,
    ],
    [
      '学习统计每日数据不一致',
      (day) =>
        day.date === daysAfter(window.fromDate, day.index) &&
        day.exerciseAttempts >= Math.max(day.correctAttempts, day.originalTypingAttempts) &&
        day.contributionTenths >= 10 * day.exerciseAttempts &&
        day.active ===
          day.exerciseAttempts + day.wordbookChanges + day.followAlongRounds + tapsIn(day.audioTaps) + day.wordLookups > 0,
    ],
  ];
}

const summaryRules: readonly Rule<StatisticsSummary & Answers & { readonly books: number }>[] = [
  ...answerRules('summary'),
  [
    '学习统计累计摘要不一致',
    (all) => all.totalActiveDays >= all.longestStreakDays && all.longestStreakDays >= all.currentStreakDays,
  ],
  ['学习统计累计摘要不一致', (all) => all.activeBookCount >= all.books && all.totalModuleBadges >= all.completedBadgeBooks],
];

function windowRulesOf(daily: readonly DailyLearningRecord[]): readonly Rule<StatisticsWindowSummary>[] {
  const sum = (valueOf: (day: DailyLearningRecord) => number) => daily.reduce((total, day) => total + valueOf(day), 0);
  return [
    [
      '学习统计窗口摘要与每日数据不一致',
      (window) =>
        window.activeDays === sum(({ active }) => Number(active)) &&
        window.exerciseAttempts === sum((day) => day.exerciseAttempts) &&
        window.correctAttempts === sum((day) => day.correctAttempts) &&
        window.wordbookChanges === sum((day) => day.wordbookChanges),
    ],
  ];
}

const bookRules: readonly Rule<BookStatistics>[] = [
  ...answerRules('byBook'),
  [
    '学习统计绘本覆盖数量不一致',
    (book) =>
      book.currentRevisionExerciseCount >= book.currentRevisionAttemptedCount &&
      book.currentRevisionAttemptedCount >= book.currentRevisionPassedCount &&
      book.moduleBadgeCount <= statisticsModules.length &&
      book.moduleBadgeCount === book.moduleBadges.filter(({ awardedAt }) => awardedAt !== null).length &&
      book.moduleBadges.length === book.moduleStatistics.length,
  ],
  ['全文跟读勋章数据不一致', (book) => book.followAlongBadgeAwardedAt === null || book.followAlongRounds > 0],
  [
    'currentRevisionCoverage 比例不一致',
    (book) => isRate(book.currentRevisionCoverage, book.currentRevisionAttemptedCount, book.currentRevisionExerciseCount),
  ],
];

const bookModuleRules: readonly Rule<ModuleExerciseStats>[] = [
  ...answerRules('moduleStatistics'),
  [
    '学习统计首答数量不一致',
    (row) => (row.firstAttemptCorrectCount ?? 0) <= Math.min(row.uniqueExercisesAttempted, row.correctAttempts),
  ],
  [
    'moduleStatistics.firstAttemptAccuracy 比例不一致',
    ({ firstAttemptCorrectCount: right, firstAttemptAccuracy, uniqueExercisesAttempted }) =>
      right === null || isRate(firstAttemptAccuracy, right, uniqueExercisesAttempted),
  ],
  ['学习统计首答比例缺少作答数量', (row) => row.firstAttemptCorrectCount !== null || row.firstAttemptAccuracy === null],
  [
    '学习统计打字用时与模块不一致',
    (row) => row.lastDurationMs === null || (row.module === 'ORIGINAL_TYPING' && row.exerciseAttempts > 0),
  ],
  [
    '学习统计模块累计数据不一致',
    (row) => [row.scoreRate, row.lastAttemptedAt].every((value) => (value !== null) === row.exerciseAttempts > 0),
  ],
];

function checkBook(book: BookStatistics): void {
  const { moduleBadges, moduleStatistics } = book;
  demand(book, bookRules);
  moduleStatistics.forEach((row, index) => {
    demand(row, [['学习统计模块顺序不一致', ({ module }) => module === moduleBadges[index]?.module], ...bookModuleRules]);
  });
  const sum = (figure: 'exerciseAttempts' | 'correctAttempts') => moduleStatistics.reduce((total, row) => total + row[figure], 0);
  demand(book, [
    [
      '学习统计模块合计超出绘本累计',
      (all) => sum('exerciseAttempts') <= all.exerciseAttempts && sum('correctAttempts') <= all.correctAttempts,
    ],
  ]);
}
