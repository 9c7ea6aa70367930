import { useText } from '../l10n/use-text';
import { Button } from './button';
import { Notice } from './notice';
import styles from './notice-strip.module.css';

interface NoticeStripProps {
  readonly messages: readonly string[];
  readonly busy: boolean;
  readonly onRetry: () => void;
}

/** What is missing from a page that can be used all the same. */
export function NoticeStrip({ messages, busy, onRetry }: NoticeStripProps) {
  const text = useText();
  if (messages.length === 0) return null;
  return (
    <div className={styles.strip} data-once>
      {messages.map((message) => (
        <Notice
          key={message}
          action={
            <Button kind="text" size="small" busy={busy} onClick={onRetry}>
              {text.shell.retry}
            </Button>
          }
        >
          {message}
        </Notice>
      ))}
    </div>
  );
}
