import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { ListCard, ListRow } from '../ui/list-row';
import { useMessenger } from '../ui/messenger-view';
import { useStore } from '../ui/use-store';
import type { DictionarySearchHistoryStore } from './search-history';
import styles from './search-history-list.module.css';

const { useText } = textsOf('dictionary');

interface SearchHistoryListProps {
  readonly history: DictionarySearchHistoryStore;
  readonly onChoose: (query: string) => void;
}

/** What was searched before, to find it again without writing. */
export function SearchHistoryList({ history, onChoose }: SearchHistoryListProps) {
  const text = useText();
  const { showToast } = useMessenger();
  const entries = useStore(history.entries);
  const clear = () =>
    history.clearDictionarySearchHistory().catch(() => showToast(text.dictionary.clearHistoryFailed, { tone: 'error' }));
  return (
    <section data-testid="dictionary-search-history">
      <header className={styles.header}>
        <h2>{text.dictionary.recentSearches}</h2>
        <Button kind="text" size="small" onClick={() => void clear()} data-testid="dictionary-clear-history">
          {text.dictionary.clearHistory}
        </Button>
      </header>
      <ListCard>
        {entries.map(({ query }) => (
          <ListRow
            key={query}
            icon="clock"
            title={<span className={styles.query}>{query}</span>}
            onClick={() => onChoose(query)}
            data-testid={`dictionary-history-${query}`}
          />
        ))}
      </ListCard>
    </section>
  );
}
