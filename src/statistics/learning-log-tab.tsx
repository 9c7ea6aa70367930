import { useEffect } from 'react';
import { Button } from '../ui/button';
import { IconLabel } from '../ui/icon-label';
import { Notice } from '../ui/notice';
import { Pill } from '../ui/pill';
import { Spinner } from '../ui/spinner';
import { SpokenOnly } from '../ui/spoken-only';
import { EmptyStateView } from '../ui/state-views';
import { useLoaded } from '../ui/use-loaded';
import { useStore } from '../ui/use-store';
import type { DailyLogDayState } from './day-logs';
import { useText } from './formats';
import { LearningLogGroupCard } from './learning-log-group-card';
import styles from './learning-log-tab.module.css';

/** What was done on a day, book by book. */
export function LearningLogTab({ dayLog: { log, more } }: { readonly dayLog: DailyLogDayState }) {
  const { learningLog, statistics } = useText();
  const { content: page, failure, loading } = useLoaded(log);
  const next = useStore(more.state);
  useEffect(() => {
    if (log.state.get().content === null) void log.load();
  }, [log]);
  if (!page)
    return failure === null ? <LearningLogLoadingRow /> : <LearningLogErrorRow busy={loading} onRetry={() => void log.load()} />;
  const { items, summary, timezone, wordbookHistoryComplete } = page;
  return (
    <div className={styles.log}>
      <header className={styles.head}>
        <IconLabel icon="book">{learningLog.title}</IconLabel>
        {summary.learningBookCount > 0 && <Pill tone="teal">{statistics.bookCount({ count: summary.learningBookCount })}</Pill>}
        <p>{statistics.confirmedRecordsNote({ timeZone: timezone })}</p>
      </header>
      {items.length === 0 && <EmptyStateView icon="book" message={learningLog.noRecords} />}
      {items.map((group) => (
        <LearningLogGroupCard key={group.groupKey} group={group} />
      ))}
      {!wordbookHistoryComplete && <Notice>{statistics.wordbookHistoryIncomplete}</Notice>}
      {next.loading && <LearningLogLoadingRow />}
      {next.failure !== null && !next.loading && <LearningLogErrorRow busy={false} onRetry={() => void more.load()} />}
      {page.next !== null && !next.loading && next.failure === null && (
        <Button kind="text" icon="chevron-down" onClick={() => void more.load()}>
          {learningLog.loadMoreBooks}
        </Button>
      )}
    </div>
  );
}

function LearningLogLoadingRow() {
  const { shell } = useText();
  return (
    <output className={styles.loading}>
      <Spinner />
      <SpokenOnly>{shell.loading}</SpokenOnly>
    </output>
  );
}

function LearningLogErrorRow({ busy, onRetry }: { readonly busy: boolean; readonly onRetry: () => void }) {
  const { learningLog } = useText();
  return (
    <div role="alert" className={styles.failed}>
      <p>{learningLog.loadFailed}</p>
      <Button kind="tonal" icon="refresh" busy={busy} onClick={onRetry}>
        {learningLog.retry}
      </Button>
    </div>
  );
}
