import { ListCard, ListRow } from '../ui/list-row';
import { useStore } from '../ui/use-store';
import type { DictionarySearch } from './dictionary-search';

interface SuggestionListProps {
  readonly search: DictionarySearch;
}

/** Words that the user may be about to type. */
export function SuggestionList({ search }: SuggestionListProps) {
  const { suggestions } = useStore(search.state);
  if (suggestions.length === 0) return null;
  return (
    <ListCard data-testid="dictionary-suggestions">
      {suggestions.map(({ headword, displayText, hint }) => (
        <ListRow
          key={headword}
          icon="search"
          title={<span lang="en">{displayText || headword}</span>}
          note={hint.trim() && <span lang={search.preference.contentLocaleForScope()}>{hint.trim()}</span>}
          onClick={() => search.search(headword)}
        />
      ))}
    </ListCard>
  );
}
