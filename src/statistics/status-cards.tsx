import { describeErrorForUser } from '../foundation/api-errors';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { Notice } from '../ui/notice';
import { usePages } from '../ui/pages';
import { Skeleton } from '../ui/skeleton';
import { SpokenOnly } from '../ui/spoken-only';
import { EmptyStateView } from '../ui/state-views';
import { useText } from './formats';
import type { LearningStatisticsSnapshot } from './learning-statistics';
import { SectionCard } from './section-card';
import styles from './status-cards.module.css';

/** Stands where the figures will be. */
export function StatisticsLoading() {
  const { statistics } = useText();
  return (
    <>
      <output>
        <SpokenOnly>{statistics.preparingSpoken}</SpokenOnly>
        <Skeleton width="45%" height="0.9rem" />
      </output>
      <Card className={styles.waiting}>
        <Skeleton width="50%" height="1.6rem" />
        <div className={styles.figures}>{bones(6, '4.2rem')}</div>
      </Card>
      <Card className={styles.waiting}>
        <Skeleton width="50%" height="1.6rem" />
        <div className={styles.days}>{bones(35, '2.3rem')}</div>
      </Card>
    </>
  );
}

const bones = (count: number, height: string) =>
  Array.from({ length: count }, (_, index) => <Skeleton key={index} height={height} />);

interface StatisticsLoadStatusBannerProps {
  readonly error: unknown;
  readonly busy: boolean;
  readonly onRetry: () => void;
  /** Figures from before stand below it. */
  readonly compact: boolean;
}

export function StatisticsLoadStatusBanner({ error, busy, onRetry, compact }: StatisticsLoadStatusBannerProps) {
  const { statistics, shell } = useText();
  const retry = (
    <Button
      kind={compact ? 'text' : 'filled'}
      size={compact ? 'small' : 'normal'}
      icon="refresh"
      busy={busy}
      onClick={onRetry}
      data-testid="statistics-retry"
    >
      {shell.retry}
    </Button>
  );
  if (compact) {
    return (
      <div role="alert">
        <Notice icon="offline" tone="sun" action={retry}>
          {statistics.refreshFailed}
        </Notice>
      </div>
    );
  }
  return (
    <SectionCard icon="statistics" title={statistics.title}>
      <p role="alert">{describeErrorForUser(error)}</p>
      <div>{retry}</div>
    </SectionCard>
  );
}

/** For a child who has only just begun. */
export function StatisticsEmptyState({ sharedView }: { readonly sharedView: boolean }) {
  const { statistics } = useText();
  const pages = usePages();
  return (
    <SectionCard icon="statistics" title={statistics.overview}>
      <EmptyStateView
        icon="statistics"
        title={sharedView ? statistics.noRecordsYet : statistics.startRecord}
        message={sharedView ? statistics.noSyncedRecords : statistics.startRecordNote}
        {...(!sharedView && {
          actionLabel: statistics.startOnBookshelf,
          actionTestId: 'statistics-open-bookshelf',
          onAction: () => pages.go('bookshelf'),
        })}
      />
    </SectionCard>
  );
}

/** Some of the past was never recorded. */
export function StatisticsNoticeCard({ dataCoverage }: Pick<LearningStatisticsSnapshot, 'dataCoverage'>) {
  const { statistics } = useText();
  const areas = [
    !dataCoverage.exerciseHistoryComplete && statistics.earlyExercises,
    !dataCoverage.wordbookChangeHistoryComplete && statistics.earlyWordbookChanges,
  ].filter((area) => area !== false);
  if (areas.length === 0) return null;
  return <Notice>{statistics.historyIncomplete({ areas: areas.join(statistics.areaSeparator) })}</Notice>;
}
