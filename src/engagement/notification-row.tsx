/*
 * Draws one notification as a list row that shows by colour and text whether it was read, and
 * hands the click to its caller. The line that says when and from whom, and the time label inside
 * it, are exported because other code needs them without the row.
 */
import { textsOf } from '../l10n/use-text';
import { ListRow } from '../ui/list-row';
import styles from './notification-row.module.css';
import type { UserNotification } from './user-notification';

const { useText } = textsOf('engagement');

interface NotificationRowProps {
  readonly notification: UserNotification;
  readonly onOpen: () => void;
}

export function NotificationRow({ notification, onOpen }: NotificationRowProps) {
  const text = useText().notifications;
  const { title, isRead } = notification;
  return (
    <ListRow
      icon="bell"
      tone={isRead ? 'teal' : 'coral'}
      title={<span className={isRead ? styles.read : styles.unread}>{title}</span>}
      note={
        <span className={styles.origin}>
          {!isRead && <span className={styles.new}>{text.unread} · </span>}
          <NotificationOrigin notification={notification} />
        </span>
      }
      onClick={onOpen}
    />
  );
}

/** When it came, and from whom. */
export function NotificationOrigin({ notification }: Pick<NotificationRowProps, 'notification'>) {
  const text = useText().notifications;
  const { publishTime, sourceType, senderUsername } = notification;
  const origin = sourceType === 'SYSTEM' ? text.systemNotice : senderUsername && text.from({ sender: senderUsername });
  // Parts that don't apply come out as false or undefined and are filtered out, so a notification
  // with no time or no sender leaves no stray separator.
  return [publishTime !== null && formatDateTimeLabel(publishTime), origin].filter(Boolean).join(' · ');
}

/** "2024-05-01 08:30", by the clock of this device. */
export function formatDateTimeLabel(time: number): string {
  // toISOString writes UTC, so the time is shifted by the local offset first. At UTC+8 the offset
  // is -480 minutes, so 00:30 UTC moves on eight hours and is written as 08:30.
  const local = new Date(time - new Date(time).getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, 16).replace('T', ' ');
}
