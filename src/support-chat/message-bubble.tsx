import type { ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import styles from './message-bubble.module.css';
import { formatMessageTime } from './message-time';

const { useText } = textsOf('support-chat');

interface SupportMessageBubbleProps {
  readonly mine: boolean;
  readonly senderName: string | null;
  readonly content: string;
  readonly sentTime: number;
  readonly showTime: boolean;
  /** Stands below: that it is being sent, or that it wasn't. */
  readonly status?: ReactNode;
}

export function SupportMessageBubble({ mine, senderName, content, sentTime, showTime, status }: SupportMessageBubbleProps) {
  const text = useText().supportChat;
  const name = senderName ?? (mine ? text.me : text.support);
  return (
    <>
      {showTime && <TimeLabel time={sentTime} />}
      <div className={classes(styles.row, mine && styles.mine)}>
        <span className={styles.sender}>
          <span className={styles.avatar}>
            <Icon name={mine ? 'me' : 'headphones'} size={22} />
          </span>
          <span className={styles.name}>{name}</span>
        </span>
        <div className={styles.bubble}>{content.trim() !== '' && <p className={styles.text}>{content}</p>}</div>
      </div>
      {status}
    </>
  );
}

/** All that is shown of a message that was taken back. */
export function RecalledMessage({ mine, sentTime, showTime }: Pick<SupportMessageBubbleProps, 'mine' | 'sentTime' | 'showTime'>) {
  const text = useText().supportChat;
  return (
    <>
      {showTime && <TimeLabel time={sentTime} />}
      <p className={styles.notice}>{mine ? text.youUnsent : text.otherUnsent}</p>
    </>
  );
}

function TimeLabel({ time }: { readonly time: number }) {
  const text = useText().supportChat;
  return (
    <time className={styles.time} dateTime={new Date(time).toISOString()}>
      {formatMessageTime(time, text)}
    </time>
  );
}
