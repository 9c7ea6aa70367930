import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Icon, type IconName } from '../ui/icon';
import styles from './bookshelf-message-view.module.css';

interface BookshelfMessageViewProps {
  readonly icon?: IconName;
  readonly title: string;
  readonly message: string;
  readonly onRetry?: () => void;
  readonly busy?: boolean;
}

/** Stands where books will stand. */
export function BookshelfMessageView({ icon = 'bookshelf', title, message, onRetry, busy = false }: BookshelfMessageViewProps) {
  const text = useText();
  return (
    <div className={styles.view} role={onRetry && 'alert'}>
      <Icon name={icon} size={64} />
      <strong>{title}</strong>
      <p>{message}</p>
      {onRetry && (
        <Button icon="refresh" busy={busy} onClick={onRetry}>
          {text.shell.retry}
        </Button>
      )}
    </div>
  );
}
