import { useEffect, useState } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { useAsk } from '../ui/ask';
import { Button, IconButton } from '../ui/button';
import { ListCard } from '../ui/list-row';
import { LoadView } from '../ui/load-view';
import { useMessenger } from '../ui/messenger-view';
import { MorePagesView } from '../ui/more-pages-view';
import { NoticeStrip } from '../ui/notice-strip';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { EmptyStateView } from '../ui/state-views';
import { useLoaded } from '../ui/use-loaded';
import { useStore } from '../ui/use-store';
import type { SiteNotificationCenter } from './notification-center';
import { newsAt, type NewsPlace } from './notification-coordinator';
import styles from './notification-list-page.module.css';
import { NotificationRow } from './notification-row';

const { useText } = textsOf('engagement');

/** All notifications, the newest first. */
export function NotificationListPage({ place }: { readonly place: NewsPlace }) {
  const text = useText().notifications;
  const pages = usePages();
  const center = newsAt(place).notifications;
  const { timeline, more } = center;
  const loading = useStore(timeline.state, (state) => state.loading);
  // Also for a guardian who comes back from one: some may have come since, or been read on another device.
  useEffect(() => void timeline.reload(), [timeline]);
  const describe = (error: unknown) => text.loadFailed({ error: describeErrorForUser(error) });
  return (
    <PageFrame
      title={text.title}
      actions={<IconButton icon="refresh" label={text.refresh} busy={loading} onClick={() => void timeline.reload()} />}
    >
      <PullToRefresh onRefresh={() => timeline.reload()} />
      <LoadView loader={timeline} describe={describe}>
        {({ items }) =>
          items.length === 0 ? (
            <EmptyStateView icon="bell" message={text.noneYet} />
          ) : (
            <>
              <MarkAllButton {...{ center, describe }} />
              <ListCard>
                {items.map((notification) => (
                  <NotificationRow
                    key={notification.id}
                    notification={notification}
                    onOpen={() => void pages.push('notification', { notificationId: notification.id, entry: 'center_list' })}
                  />
                ))}
              </ListCard>
            </>
          )
        }
      </LoadView>
      <MorePagesView pages={more} describe={describe} />
    </PageFrame>
  );
}

interface MarkAllButtonProps {
  readonly center: SiteNotificationCenter;
  readonly describe: (error: unknown) => string;
}

function MarkAllButton({ center, describe }: MarkAllButtonProps) {
  const text = useText().notifications;
  const ask = useAsk();
  const { showToast } = useMessenger();
  const { content: unread, failure, loading } = useLoaded(center.unread);
  const [busy, setBusy] = useState(false);
  const confirmMarkAllNotificationsRead = async () => {
    if (!(await ask({ title: text.markAllReadTitle, text: text.markAllReadQuestion, yes: text.ok, no: text.cancel }))) return;
    setBusy(true);
    try {
      await center.markAllNotificationsRead();
      showToast(text.allMarkedRead);
    } catch (error) {
      showToast(text.actionFailed({ error: describeErrorForUser(error) }), { tone: 'error' });
    }
    setBusy(false);
  };
  if (unread === null && failure !== null) {
    return <NoticeStrip messages={[describe(failure)]} busy={loading} onRetry={() => void center.unread.reload()} />;
  }
  return (
    <Button
      kind="text"
      size="small"
      icon="check"
      className={styles.markAll}
      disabled={!unread && !busy}
      busy={busy}
      onClick={() => void confirmMarkAllNotificationsRead()}
    >
      {text.markAllRead}
    </Button>
  );
}
