import { useText } from '../l10n/use-text';
import type { RecordsLoss } from '../platform/browser-database';
import { reload } from '../ui/reload';
import { IconMessageView } from '../ui/state-views';
import styles from './records-lost-page.module.css';

/** One window at a time works with this device's records. A reload makes it this one again, also when they were cleared. */
export function RecordsLostPage({ why }: { readonly why: RecordsLoss }) {
  const { shell } = useText();
  const [message, actionLabel] =
    why === 'cleared' ? [shell.recordsCleared, shell.reload] : [shell.openElsewhere, shell.continueHere];
  return (
    <main className={styles.page}>
      <IconMessageView icon="book" message={message} actionLabel={actionLabel} onAction={() => void reload()} />
    </main>
  );
}
