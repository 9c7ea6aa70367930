import type { LearningVoice } from '../audio/learning-voice';
import { ContentLanguageChoiceView, isContentLocaleError } from '../books/content-language-choice-view';
import { describeErrorForUser, serverErrorCodeOf } from '../foundation/api-errors';
import type { Texts } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { takeFocus } from '../ui/keep-focus';
import { LoadView } from '../ui/load-view';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import type { WordbookStore } from '../words/wordbook-store';
import type { DictionarySearch } from './dictionary-search';
import type { DictionarySearchResponse } from './dictionary-service';
import { DictionaryResultCard } from './result-card';
import styles from './search-results.module.css';
import { SuggestionList } from './suggestion-list';

const { useText } = textsOf('dictionary');

interface SearchResultsProps {
  readonly search: DictionarySearch;
  readonly voice: LearningVoice;
  readonly wordbook: WordbookStore;
}

/** The answer to a search, with the way back to the one that led here. */
export function SearchResults({ search, voice, wordbook }: SearchResultsProps) {
  const text = useText();
  const last = useStore(search.state, ({ way }) => way.at(-1));
  return (
    <>
      {last !== undefined && (
        <Button
          kind="text"
          size="small"
          icon="back"
          className={styles.back}
          onClick={() => search.goBackToPreviousQuery()}
          data-testid="dictionary-entry-back"
        >
          {text.dictionary.backToQuery({ query: last })}
        </Button>
      )}
      <LoadView
        loader={search.answer}
        describe={(failure) => describeDictionaryError(failure, text, search.preference.state.get().locale)}
        failed={(failure) =>
          isContentLocaleError(failure) ? (
            <ContentLanguageChoiceView error={failure} preference={search.preference} onRetry={() => void search.answer.load()} />
          ) : null
        }
      >
        {(answer) => (
          <div ref={focusBeginning}>
            {answer.items.length === 0 ? (
              <>
                <EmptyStateView icon="search" message={text.dictionary.noEntries} />
                <SuggestionList search={search} />
              </>
            ) : (
              <Found {...{ answer, search, voice, wordbook }} />
            )}
          </div>
        )}
      </LoadView>
    </>
  );
}

/** A search leads to its answer: there a screen reader and the Tab key go on, and a phone closes its keyboard. */
function focusBeginning(answer: HTMLElement | null): void {
  const beginning = answer?.querySelector('h2, p');
  // The user may already be typing the next one.
  if (beginning && !document.activeElement?.matches('input')) takeFocus(beginning);
}

function Found({ answer, search, voice, wordbook }: SearchResultsProps & { readonly answer: DictionarySearchResponse }) {
  const text = useText();
  const { normalizedQuery, resolvedHeadword, direction, displayLanguage, items } = answer;
  const toEnglish = direction === 'zh-en' || direction === 'ja-en';
  const isForm = answer.resolutionReason === 'INFLECTION' && resolvedHeadword && resolvedHeadword !== normalizedQuery;
  return (
    <div className={styles.results} data-testid="dictionary-search-results">
      {toEnglish ? (
        <h2>{text.dictionary.englishMatches({ query: normalizedQuery })}</h2>
      ) : (
        isForm && (
          <p className={styles.form} lang="en">
            {normalizedQuery} → {resolvedHeadword}
          </p>
        )
      )}
      {items.map((item) => (
        <div key={item.wordbookState.sourceRefId} data-testid={`dictionary-result-card-${item.wordbookState.sourceRefId}`}>
          <DictionaryResultCard
            {...{ item, direction, voice, wordbook }}
            locale={displayLanguage}
            onOpenWord={(word) => search.openRelatedWord(word)}
            onOpenHeadword={toEnglish ? (word) => search.openRelatedWord(word) : undefined}
          />
        </div>
      ))}
    </div>
  );
}

function describeDictionaryError(failure: unknown, { dictionary }: Texts<'dictionary'>, explainedIn: string | null): string {
  const messages = new Map([
    ['DICTIONARY_QUERY_INVALID', explainedIn === 'ja' ? dictionary.oneLanguageOnlyJapanese : dictionary.oneLanguageOnly],
    ['DICTIONARY_ZH_SEARCH_UNAVAILABLE', dictionary.chineseLookupUnavailable],
    ['RATE_LIMIT_EXCEEDED', dictionary.tooManySearches],
    ['DICTIONARY_SEARCH_UNAVAILABLE', dictionary.unavailable],
  ]);
  return messages.get(serverErrorCodeOf(failure) ?? '') ?? describeErrorForUser(failure);
}
