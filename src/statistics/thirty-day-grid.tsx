import { useArrowKeys } from '../ui/use-arrow-keys';
import type { Day } from './calendar';
import { StatisticsDayCell, useDaySummary } from './day-cell';
import { weeksOf } from './day-layout';
import { useText, weekdayLabels } from './formats';
import type { DailyLearningRecord } from './snapshot';
import styles from './thirty-day-grid.module.css';

export interface DayGridProps {
  readonly days: readonly DailyLearningRecord[];
  readonly onOpenDay: (day: Day) => void;
}

const steps = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Some weeks as a calendar shows them. */
export function StatisticsThirtyDayGrid({ days, onOpenDay }: DayGridProps) {
  const { locale, statistics } = useText();
  const keys = useArrowKeys(
    days.map(({ date }) => date),
    steps,
  );
  const summary = useDaySummary();
  return (
    <div className={styles.frame}>
      <table
        {...keys.props}
        className={styles.grid}
        aria-label={statistics.heatmap}
        data-testid={`statistics-daily-grid-${days.length}`}
      >
        <thead>
          <tr>
            {weekdayLabels(locale, { short: true }).map((weekday) => (
              <th key={weekday} scope="col">
                <span>{weekday}</span>
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {weeksOf(days).map((week, row) => (
            <tr key={row}>
              {week.map((record, column) => (
                <td key={column}>
                  {record && <StatisticsDayCell record={record} summary={summary} tabStop={keys.tabStop} onOpen={onOpenDay} />}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
