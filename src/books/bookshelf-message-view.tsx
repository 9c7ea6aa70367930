import { Icon } from '../ui/icon';
import styles from './bookshelf-message-view.module.css';

interface BookshelfMessageViewProps {
  readonly title: string;
  readonly message: string;
}

/** Stands where books will stand one day. */
export function BookshelfMessageView({ title, message }: BookshelfMessageViewProps) {
  return (
    <div className={styles.view}>
      <Icon name="bookshelf" size={64} />
      <strong>{title}</strong>
      <p>{message}</p>
    </div>
  );
}
