import { useEffect, useState, type SyntheticEvent } from 'react';
import type { AudioActivitySyncQueue } from '../audio/audio-activity-queue';
import { textsOf } from '../l10n/use-text';
import { useBookSound } from '../lessons/use-book-sound';
import type { AudioDevice } from '../platform/audio-backend';
import { MainTabPageFrame } from '../ui/main-tab-frame';
import { EmptyStateView } from '../ui/state-views';
import { SearchFieldBar } from '../ui/text-field';
import { useStore } from '../ui/use-store';
import styles from './dictionary-page.module.css';
import { DictionarySearch, type DictionarySearchParts } from './dictionary-search';
import { SearchHistoryList } from './search-history-list';
import { SearchResults } from './search-results';
import { SuggestionList } from './suggestion-list';

const { useText } = textsOf('dictionary');

interface DictionaryPageProps extends DictionarySearchParts {
  readonly audioDevice: AudioDevice;
  readonly audioActivity: AudioActivitySyncQueue;
}

/** Any word, in English or in the language of explanations, and from there to the next. */
export function DictionaryPage({ audioDevice, audioActivity, ...parts }: DictionaryPageProps) {
  const text = useText();
  const [search] = useState(() => new DictionarySearch(parts));
  const sound = useBookSound(audioDevice, audioActivity);
  const { typed, query, suggestions } = useStore(search.state);
  const searched = useStore(parts.history.entries);
  useEffect(() => search.watchLanguage(), [search]);
  // A user who reads Japanese explanations searches in Japanese, too.
  const japanese = useStore(search.preference.state, ({ locale }) => locale === 'ja');

  const submit = (event: SyntheticEvent) => {
    event.preventDefault();
    // Closes the keyboard of a phone, to make room for the answer.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    search.search(typed);
  };
  return (
    <MainTabPageFrame tab="dictionary" title={text.dictionary.title}>
      <form className={styles.field} onSubmit={submit}>
        <SearchFieldBar
          label={japanese ? text.dictionary.searchHintJapanese : text.dictionary.searchHint}
          value={typed}
          maxLength={100}
          onChange={(value, composing) => search.type(value, composing)}
          data-testid="dictionary-search-field"
        />
      </form>
      {query !== null ? (
        sound && <SearchResults search={search} voice={sound.voice} wordbook={parts.wordbook} />
      ) : suggestions.length > 0 ? (
        <SuggestionList search={search} />
      ) : typed === '' && searched.length > 0 ? (
        <SearchHistoryList history={parts.history} onChoose={(before) => search.search(before)} />
      ) : (
        <EmptyStateView icon="dictionary" message={japanese ? text.dictionary.searchNoteJapanese : text.dictionary.searchNote} />
      )}
    </MainTabPageFrame>
  );
}
