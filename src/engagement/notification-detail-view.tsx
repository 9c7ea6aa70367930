import { useCallback, useEffect, useMemo } from 'react';
import { Loader } from '../base/loader';
import { trustedContentPolicy, isTrustedImageUrl } from '../documents/content-policy';
import { MarkdownView } from '../documents/markdown-view';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { Button, IconButton } from '../ui/button';
import { LoadView } from '../ui/load-view';
import { Notice } from '../ui/notice';
import { PageFrame } from '../ui/page-frame';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { EmptyStateView } from '../ui/state-views';
import { useLoaded } from '../ui/use-loaded';
import { useLoader } from '../ui/use-loader';
import { useStore } from '../ui/use-store';
import { withdrawn, type SiteNotificationCenter } from './notification-center';
import { newsAt, type NewsPlace } from './notification-coordinator';
import styles from './notification-detail-view.module.css';
import { NotificationOrigin } from './notification-row';
import { useNewsLinks } from './use-news-links';
import type { UserNotification } from './user-notification';

const { useText } = textsOf('engagement');

interface NotificationDetailViewProps {
  readonly place: NewsPlace;
  readonly id: string;
}

/** One notification, which counts as read once it is shown. */
export function NotificationDetailView({ place, id }: NotificationDetailViewProps) {
  const text = useText().notifications;
  const center = newsAt(place).notifications;
  const load = useCallback(() => center.loadNotificationDetail(id), [center, id]);
  const notification = useLoader(load);
  const loading = useStore(notification.state, (state) => state.loading);
  return (
    <PageFrame
      title={text.detailTitle}
      actions={
        <IconButton icon="refresh" label={text.refreshNotification} busy={loading} onClick={() => void notification.load()} />
      }
    >
      <PullToRefresh onRefresh={() => notification.load()} />
      <LoadView loader={notification} describe={(error) => text.loadFailed({ error: describeErrorForUser(error) })}>
        {(content) =>
          content === withdrawn ? (
            <EmptyStateView icon="bell" message={text.notFound} />
          ) : (
            <NotificationText notification={content} center={center} place={place} />
          )
        }
      </LoadView>
    </PageFrame>
  );
}

interface NotificationTextProps {
  readonly notification: UserNotification;
  readonly center: SiteNotificationCenter;
  readonly place: NewsPlace;
}

function NotificationText({ notification, center, place }: NotificationTextProps) {
  const { id, title, content, isRead } = notification;
  const text = useText().notifications;
  const openLink = useNewsLinks(place);
  const marking = useMemo(() => new Loader(() => center.markNotificationAsRead(id)), [center, id]);
  const { failure, loading } = useLoaded(marking);
  useEffect(() => {
    if (!isRead) void marking.load();
  }, [isRead, marking]);
  return (
    <article className={styles.notification}>
      <h2>{title}</h2>
      <p className={styles.origin}>
        <NotificationOrigin notification={notification} />
      </p>
      {failure !== null && (
        <Notice
          action={
            <Button kind="text" size="small" busy={loading} onClick={() => void marking.load()}>
              {text.retryMarkRead}
            </Button>
          }
        >
          {text.markReadFailed({ error: describeErrorForUser(failure) })}
        </Notice>
      )}
      <MarkdownView
        text={content}
        onOpenLink={openLink}
        showImage={(source) => isTrustedImageUrl(trustedContentPolicy(place.core.apiBaseUrl), source)}
        reachable={place.core.reachable}
      />
    </article>
  );
}
