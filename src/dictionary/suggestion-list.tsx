import { ListCard, ListRow } from '../ui/list-row';
import type { DictionarySuggestion } from './dictionary-service';

interface SuggestionListProps {
  readonly suggestions: readonly DictionarySuggestion[];
  /** The language of explanations. */
  readonly locale: string;
  readonly onChoose: (word: string) => void;
}

/** Words that the user may be about to type. */
export function SuggestionList({ suggestions, locale, onChoose }: SuggestionListProps) {
  return (
    <ListCard data-testid="dictionary-suggestions">
      {suggestions.map(({ headword, displayText, hint }) => (
        <ListRow
          key={headword}
          icon="search"
          title={<span lang="en">{displayText || headword}</span>}
          note={hint.trim() && <span lang={locale}>{hint.trim()}</span>}
          onClick={() => onChoose(headword)}
        />
      ))}
    </ListCard>
  );
}
