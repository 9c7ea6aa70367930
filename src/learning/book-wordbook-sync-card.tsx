import { textsOf } from '../l10n/use-text';
import { ListCard, ListRow } from '../ui/list-row';
import { useStore } from '../ui/use-store';
import { pendingChangesOf } from '../words/wordbook';
import type { WordbookStore } from '../words/wordbook-store';

const { useText } = textsOf('wordbook');

interface BookWordbookSyncCardProps {
  readonly wordbook: WordbookStore;
  readonly bookKey: string;
}

/** Says that changes of the book's words still wait, or why the last ones failed. Shows nothing when all is well. */
export function BookWordbookSyncCard({ wordbook: store, bookKey }: BookWordbookSyncCardProps) {
  const text = useText();
  const wordbook = useStore(store.wordbook);
  const pending = pendingChangesOf(wordbook, bookKey);
  const { notice } = wordbook;
  // Most changes reach the service before a user could read that they wait.
  if (notice === null) return null;
  return (
    <ListCard>
      <ListRow
        icon="refresh"
        tone="sun"
        title={pending > 0 ? text.wordbook.pendingChanges({ count: pending }) : text.wordbook.syncNotice}
        note={text.wordbook.syncStatus[notice]}
      />
    </ListCard>
  );
}
