import type { Day } from './calendar';
import styles from './day-cell.module.css';
import { dayIntensity } from './day-layout';
import { tapsIn } from './field-readers';
import { dayLabels, formatContributionPoints, useText } from './formats';
import type { DailyLearningRecord } from './snapshot';

/** Says in one sentence what was done on a day. */
export function useDaySummary(): (record: DailyLearningRecord) => string {
  const { learningLog, locale } = useText();
  const labelOf = dayLabels(locale);
  return (record) =>
    learningLog.daySpoken({
      date: labelOf(record.date),
      answers: record.exerciseAttempts,
      fullyCorrect: record.correctAttempts,
      changes: record.wordbookChanges,
      readAlongs: record.followAlongRounds,
      audioTaps: learningLog.dayAudioTapsSpoken({ count: tapsIn(record.audioTaps) }),
      wordLookups: learningLog.dayWordLookupsSpoken({ count: record.wordLookups }),
      points: formatContributionPoints(record.contributionTenths, locale),
    });
}

interface StatisticsDayCellProps {
  readonly record: DailyLearningRecord;
  readonly summary: (record: DailyLearningRecord) => string;
  /** The one day at which the tab key stops. */
  readonly tabStop: Day | undefined;
  readonly onOpen: (day: Day) => void;
  readonly 'data-testid'?: string;
}

/** A day of the calendar: the stronger its colour, the more was learned. */
export function StatisticsDayCell({ record, summary, tabStop, onOpen, ...rest }: StatisticsDayCellProps) {
  const { date, active, first, contributionTenths, wordbookChanges } = record;
  return (
    <button
      type="button"
      {...rest}
      className={styles.day}
      title={summary(record)}
      tabIndex={date === tabStop ? 0 : -1}
      data-stop={date}
      data-level={dayIntensity(contributionTenths)}
      data-active={active || first !== null || undefined}
      data-words={wordbookChanges > 0 || undefined}
      onClick={() => onOpen(date)}
    >
      <span aria-hidden="true">{Number(date.slice(8))}</span>
    </button>
  );
}
