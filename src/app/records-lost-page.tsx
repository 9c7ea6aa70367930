import { useState } from 'react';
import { useText } from '../l10n/use-text';
import type { RecordsLoss } from '../platform/browser-database';
import { Messenger } from '../ui/messenger';
import { MessengerView } from '../ui/messenger-view';
import { IconMessageView } from '../ui/state-views';
import { useReload } from '../ui/use-reload';
import styles from './records-lost-page.module.css';

interface RecordsLostPageProps {
  readonly why: RecordsLoss;
}

/** One window at a time works with this device's records. A reload makes it this one again, also when they were cleared. */
export function RecordsLostPage({ why }: RecordsLostPageProps) {
  // Not that of the app: what the app still tries fails, and would name other reasons.
  const [messenger] = useState(() => new Messenger());
  return (
    <MessengerView messenger={messenger}>
      <main className={styles.page}>
        <WayBack why={why} />
      </main>
    </MessengerView>
  );
}

function WayBack({ why }: RecordsLostPageProps) {
  const { shell } = useText();
  const reload = useReload();
  const [message, actionLabel] =
    why === 'cleared' ? [shell.recordsCleared, shell.reload] : [shell.openElsewhere, shell.continueHere];
  return <IconMessageView icon="book" message={message} actionLabel={actionLabel} onAction={reload} />;
}
