/*
 * Draws the entry that leads to the notifications page. The number comes from the shared signs
 * store, not from a request of its own, so the row follows whatever the news code writes there.
 */
import { textsOf } from '../l10n/use-text';
import { CountBadge } from '../ui/count-badge';
import { ListRow } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import type { NewsPlace } from './notification-coordinator';

const { useText } = textsOf('account');

/** The way to the notifications, with the number of those that wait there. */
export function NotificationsRow({ news }: { readonly news: NewsPlace }) {
  const { me: text, shell } = useText();
  const pages = usePages();
  // At zero neither the badge nor the spoken hint is drawn. The comparison yields false rather
  // than 0, which React would print.
  const unread = useStore(news.signs, ({ unreadNotifications }) => unreadNotifications);
  return (
    <ListRow
      icon="bell"
      tone="coral"
      title={text.notifications}
      note={text.notificationsNote}
      trailing={
        unread > 0 && (
          <>
            <CountBadge count={unread} />
            <SpokenOnly>{shell.attentionSpoken}</SpokenOnly>
          </>
        )
      }
      data-testid="profile-notifications-entry"
      onClick={() => void pages.push('notifications')}
    />
  );
}
