import { useText } from '../l10n/use-text';
import { IconMessageView } from '../ui/state-views';
import { reload } from './reload';
import styles from './other-window-page.module.css';

/** One window at a time works with this device's records; a reload makes it this one again. */
export function OtherWindowPage() {
  const text = useText();
  return (
    <main className={styles.page}>
      <IconMessageView
        icon="book"
        message={text.shell.openElsewhere}
        actionLabel={text.shell.continueHere}
        onAction={() => void reload()}
      />
    </main>
  );
}
