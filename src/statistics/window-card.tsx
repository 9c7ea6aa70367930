import { SegmentedChoice } from '../ui/choice';
import { Notice } from '../ui/notice';
import { Spinner } from '../ui/spinner';
import type { Day } from './calendar';
import { ContributionRulesPanel } from './contribution-rules-panel';
import { dayLabels, useText } from './formats';
import type { LearningStatisticsSnapshot } from './learning-statistics';
import { StatisticsNinetyDayGrid } from './ninety-day-grid';
import { SectionCard } from './section-card';
import type { WindowDays } from './snapshot';
import { StatisticsThirtyDayGrid } from './thirty-day-grid';
import styles from './window-card.module.css';

interface WindowChoice {
  readonly selectedWindowDays: WindowDays;
  readonly onWindowChanged: (days: WindowDays) => void;
}

interface StatisticsWindowCardProps extends WindowChoice {
  readonly snapshot: LearningStatisticsSnapshot;
  /** The figures of the chosen days are on their way. */
  readonly pending: boolean;
  readonly onOpenDay: (day: Day) => void;
}

/** The last days, one by one. */
export function StatisticsWindowCard({ snapshot, pending, onOpenDay, ...choice }: StatisticsWindowCardProps) {
  const { learningLog, statistics, locale } = useText();
  const { window, daily, contributionRules } = snapshot;
  const { days, fromDate, toDate } = window;
  const labelOf = dayLabels(locale, { withYear: days === 90 || fromDate.slice(0, 4) !== toDate.slice(0, 4) });
  const Grid = days === 90 ? StatisticsNinetyDayGrid : StatisticsThirtyDayGrid;
  return (
    <SectionCard icon="calendar" title={statistics.heatmap} trailing={<WindowSelector {...choice} />}>
      {pending ? (
        <output className={styles.pending}>
          <Spinner size={32} />
          {statistics.loadingRange}
        </output>
      ) : (
        <>
          <p className={styles.range}>
            {labelOf(fromDate)} — {labelOf(toDate)}
          </p>
          <ContributionRulesPanel rules={contributionRules} />
          <Grid days={daily} onOpenDay={onOpenDay} />
          <Notice icon="finger" tone="teal">
            {learningLog.tapDateNote}
          </Notice>
        </>
      )}
    </SectionCard>
  );
}

function WindowSelector({ selectedWindowDays, onWindowChanged }: WindowChoice) {
  const { statistics } = useText();
  return (
    <SegmentedChoice
      label={statistics.heatmap}
      options={(['30', '90'] as const).map((value) => ({ value, label: statistics.days({ days: Number(value) }) }))}
      value={`${selectedWindowDays}`}
      onChange={(days) => onWindowChanged(days === '90' ? 90 : 30)}
      data-testid="statistics-window-selector"
    />
  );
}
