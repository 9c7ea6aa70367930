import { useLayoutEffect, useRef } from 'react';
import { useArrowKeys } from '../ui/use-arrow-keys';
import { useMeasuredWidth } from '../ui/use-measured-width';
import { StatisticsDayCell, useDaySummary } from './day-cell';
import { monthsOver, weeksOf } from './day-layout';
import { monthLabels, useText, weekdayLabels } from './formats';
import styles from './ninety-day-grid.module.css';
import type { DayGridProps } from './thirty-day-grid';

const steps = { ArrowLeft: -7, ArrowRight: 7, ArrowUp: -1, ArrowDown: 1 };

/** Three months, a column for each week. On phones it scrolls sideways and begins with the newest days. */
export function StatisticsNinetyDayGrid({ days, onOpenDay }: DayGridProps) {
  const { locale, statistics, learningLog } = useText();
  const keys = useArrowKeys(
    days.map(({ date }) => date),
    steps,
  );
  const summary = useDaySummary();
  const scroller = useRef<HTMLDivElement>(null);
  const [room, measure] = useMeasuredWidth();
  const [width, measureTable] = useMeasuredWidth();
  const scrolls = width > room;
  const weeks = weeksOf(days);
  const monthOf = monthLabels(locale);
  const [first, last] = [days[0]?.date, days.at(-1)?.date];

  useLayoutEffect(() => {
    if (scroller.current) scroller.current.scrollLeft = scroller.current.scrollWidth;
  }, [first, last, scrolls]);

  return (
    <div ref={measure} data-testid="statistics-daily-grid-90">
      <div ref={scroller} className={styles.scroller} data-testid="statistics-90-day-scroll">
        <table {...keys.props} ref={measureTable} className={styles.grid} aria-label={statistics.heatmap}>
          <thead>
            <tr>
              <td>{null}</td>
              {monthsOver(days).map(({ day, weeks: columns }) => (
                <th key={day} scope="colgroup" colSpan={columns}>
                  <span>{monthOf(day)}</span>
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {weekdayLabels(locale).map((weekday, row) => (
              <tr key={weekday}>
                <th scope="row">{weekday}</th>
                {weeks.map((week, column) => {
                  const record = week[row];
                  return (
                    <td key={column}>
                      {record && (
                        <StatisticsDayCell
                          record={record}
                          summary={summary}
                          tabStop={keys.tabStop}
                          onOpen={onOpenDay}
                          data-testid={`statistics-90-day-${record.date}`}
                        />
                      )}
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      {scrolls && <p className={styles.hint}>{learningLog.scrollNote}</p>}
    </div>
  );
}
