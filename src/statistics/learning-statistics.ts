import { faultAt, type Reader } from '../base/json';
import { bookStatistics, type BookStatistics } from './book-statistics';
import { calendarOf, type Instant } from './calendar';
import { checkStatisticsConsistency, checkStatisticsModules } from './consistency';
import { fields, statisticsContract } from './field-readers';
import {
  contributionRules,
  dailyLearningRecord,
  moduleStatistics,
  statisticsSummary,
  statisticsWindow,
  statisticsWindowSummary,
  type ContributionRules,
  type DailyLearningRecord,
  type ModuleStatistics,
  type StatisticsSummary,
  type StatisticsWindow,
} from './snapshot';

/** All that the statistics of one learner show at one moment. */
export interface LearningStatisticsSnapshot {
  readonly schemaVersion: 1 | 2;
  /** Where its days begin. */
  readonly timezone: string;
  readonly asOf: Instant;
  readonly window: StatisticsWindow;
  readonly dataCoverage: { readonly exerciseHistoryComplete: boolean; readonly wordbookChangeHistoryComplete: boolean };
  readonly summary: StatisticsSummary;
  /** Each day of the window, oldest first. */
  readonly daily: readonly DailyLearningRecord[];
  readonly byBook: readonly BookStatistics[];
  readonly byModule: readonly ModuleStatistics[];
  readonly contributionRules: ContributionRules;
}

const { flag, instant, object, list } = fields;

const calendar = object({ window: statisticsWindow, daily: list(dailyLearningRecord) });
const taken = object({ asOf: instant });
const figures = object({
  dataCoverage: object({ exerciseHistoryComplete: flag, wordbookChangeHistoryComplete: flag }),
  summary: statisticsSummary,
  windowSummary: statisticsWindowSummary,
  byModule(value, path) {
    const rows = list(moduleStatistics)(value, path);
    checkStatisticsModules(rows);
    return rows;
  },
  byBook: list(bookStatistics),
});
const rates = object({ contributionRules });

/** Repairs nothing: the first figure that breaks a rule refuses the whole answer. */
export const parseLearningStatistics: Reader<LearningStatisticsSnapshot> = (value, path) => {
  const contract = statisticsContract(value, path);
  const { window, daily } = calendar(value, path);
  if (daily.length !== window.days) throw faultAt(path, '学习统计每日数据数量不合法');
  const { asOf } = taken(value, path);
  if (contract.schemaVersion === 2 && calendarOf(contract.timezone)(asOf) !== window.toDate) {
    throw faultAt(path, 'Statistics window and account timezone disagree');
  }
  const { windowSummary, ...shown } = figures(value, path);
  const snapshot = { ...contract, window, daily, asOf, ...shown };
  checkStatisticsConsistency({ ...snapshot, windowSummary });
  return { ...snapshot, ...rates(value, path) };
};
