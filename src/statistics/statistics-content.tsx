import { useEffect } from 'react';
import { useMessenger } from '../ui/messenger-view';
import { useLoaded } from '../ui/use-loaded';
import { useStore } from '../ui/use-store';
import { StatisticsBadgeCollection } from './badge-collection';
import { StatisticsCategoriesCard } from './categories-card';
import { DailyDetailsSheet } from './daily-details-sheet';
import { useText } from './formats';
import type { LearningStatisticsSnapshot } from './learning-statistics';
import { useSheet } from './sheet-place';
import type { WindowDays } from './snapshot';
import type { StatisticsContentState } from './statistics-content-state';
import styles from './statistics-content.module.css';
import { StatisticsEmptyState, StatisticsLoading, StatisticsLoadStatusBanner, StatisticsNoticeCard } from './status-cards';
import { StatisticsTotalsCard } from './totals-card';
import { StatisticsWindowCard } from './window-card';

interface StatisticsContentProps {
  readonly content: StatisticsContentState;
  readonly onRetry: () => void;
}

/** The figures of one learner, from the whole to the single kind of exercise. */
export function StatisticsContent({ content, onRetry }: StatisticsContentProps) {
  const { statistics } = useText();
  const { content: snapshot, failure, loading } = useLoaded(content.snapshot);
  useEffect(() => void content.loadStatisticsForWindow(), [content]);
  const failed = failure !== null && (
    <StatisticsLoadStatusBanner error={failure} busy={loading} onRetry={onRetry} compact={snapshot !== null} />
  );
  if (!snapshot) return failed || <StatisticsLoading />;
  return (
    <>
      <p className={styles.zone} data-testid="statistics-time-zone-label">
        {statistics.accountTimeZone({ timeZone: snapshot.timezone })}
      </p>
      {failed}
      {hasLearningRecords(snapshot) ? (
        <StatisticsFigures content={content} snapshot={snapshot} loading={loading} />
      ) : (
        <StatisticsEmptyState sharedView={content.isShared} />
      )}
      <StatisticsNoticeCard dataCoverage={snapshot.dataCoverage} />
    </>
  );
}

interface StatisticsFiguresProps {
  readonly content: StatisticsContentState;
  readonly snapshot: LearningStatisticsSnapshot;
  readonly loading: boolean;
}

function StatisticsFigures({ content, snapshot, loading }: StatisticsFiguresProps) {
  const showSheet = useSheet();
  const selectedWindowDays = useStore(content.selectedWindowDays);
  const { summary, window, byBook, byModule, timezone } = snapshot;
  const pending = loading && window.days !== selectedWindowDays;
  const { statistics } = useText();
  const { showToast } = useMessenger();
  const selectWindow = async (days: WindowDays) => {
    // What the top of the page says of it is out of sight.
    if (!(await content.selectStatisticsWindow(days))) showToast(statistics.refreshFailed, { tone: 'error' });
  };
  return (
    <>
      <StatisticsTotalsCard summary={summary} />
      <StatisticsWindowCard
        {...{ snapshot, selectedWindowDays, pending }}
        onWindowChanged={(days) => void selectWindow(days)}
        onOpenDay={(date) => showSheet((frame) => <DailyDetailsSheet {...frame} {...{ content, snapshot, date }} />)}
      />
      <StatisticsBadgeCollection
        books={byBook}
        badgeTotal={summary.totalModuleBadges + summary.totalFollowAlongBadges}
        timezone={timezone}
      />
      {!pending && <StatisticsCategoriesCard modules={byModule} windowDays={window.days} />}
    </>
  );
}

function hasLearningRecords({ summary }: LearningStatisticsSnapshot): boolean {
  const { currentWordbookWords, totalExerciseAttempts, totalActiveDays, totalFollowAlongBadges, hasReadingRecords } = summary;
  return hasReadingRecords || currentWordbookWords + totalExerciseAttempts + totalActiveDays + totalFollowAlongBadges > 0;
}
