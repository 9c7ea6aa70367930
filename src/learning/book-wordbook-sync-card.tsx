import { textsOf } from '../l10n/use-text';
import { useCurrentBook } from '../practice/current-book';
import { ListCard, ListRow } from '../ui/list-row';
import { useStore } from '../ui/use-store';
import { pendingChangesOf } from '../words/wordbook';

const { useText } = textsOf('wordbook');

/** Says that changes of the book's words still wait, or why the last ones failed. Shows nothing when all is well. */
export function BookWordbookSyncCard() {
  const book = useCurrentBook();
  const text = useText();
  const wordbook = useStore(book.wordbook.wordbook);
  const pending = pendingChangesOf(wordbook, book.study.bookKey);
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
