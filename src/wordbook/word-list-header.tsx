/*
 * Shows how many words there are and lets the user sort, search, choose a recall mode and retry.
 * Sort and search live in the question of the list state: the controls read it from there and
 * change it through list.ask, so nothing is copied into local state. The counts come in from
 * outside, already merged with changes on the device. Below the controls stands at most one
 * message, either about the words shown or about changes that were not sent.
 */
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { Card } from '../ui/card';
import { IconTile } from '../ui/icon-tile';
import { Notice } from '../ui/notice';
import { SelectField } from '../ui/select-field';
import { Skeleton } from '../ui/skeleton';
import { SearchFieldBar } from '../ui/text-field';
import { useStore } from '../ui/use-store';
import { RecallModeControl, type VocabularyRecallMode } from '../words/recall-mode-control';
import type { Wordbook } from '../words/wordbook';
import type { WordbookStore } from '../words/wordbook-store';
import type { ShownWords } from './shown-words';
import styles from './word-list-header.module.css';
import type { WordListPageState } from './word-list-page-state';
import type { WordbookSort } from './wordbook-service';

const { useText } = textsOf('wordbook', 'dictionary');

interface WordListHeaderProps {
  readonly list: WordListPageState;
  readonly wordbook: WordbookStore;
  /** Null until something is known. */
  readonly shown: ShownWords | null;
  readonly loading: boolean;
  /**
   * Goes before the counts: when it is true, the card says that the words are unavailable, even if
   * shown is set.
   */
  readonly failed: boolean;
  /** A message about the words that are shown. */
  readonly notice: string | null;
  /**
   * The mode is owned by the caller; the control here only reports a choice through onRecallMode.
   */
  readonly recallMode: VocabularyRecallMode;
  readonly onRecallMode: (mode: VocabularyRecallMode) => void;
}

/** How many words there are, and all ways to look at them. */
export function WordListHeader(props: WordListHeaderProps) {
  const { list, wordbook, shown, loading, failed, notice, recallMode, onRecallMode } = props;
  const text = useText();
  const { search, sort } = useStore(list.question);
  // A user who reads Japanese explanations searches in Japanese, too.
  const japanese = useStore(list.words.preference.state, ({ locale }) => locale === 'ja');
  // The selector returns finished text or null, not the wordbook itself.
  const waiting = useStore(wordbook.wordbook, (words) => noticeOf(words, text));
  // Zeros stand in while nothing is known. With an empty search they also hide the sort field and
  // the recall control until the first words are there.
  const { totalCount, sourceBookCount } = shown ?? { totalCount: 0, sourceBookCount: 0 };
  // A message from the caller wins, so the one about unsent changes shows only when there is no
  // other.
  const message = notice ?? waiting;
  // A search without a match must not move the field from under the finger.
  const anyWords = totalCount > 0 || search !== '';
  return (
    <>
      <Card className={styles.summary}>
        <div className={styles.line}>
          <div className={styles.counts}>
            <IconTile icon="wordbook" tone="sun" />
            {failed ? (
              <div>
                <h2>{text.wordbook.unavailable}</h2>
                <p>{text.wordbook.reloadWhenOnline}</p>
              </div>
            ) : shown ? (
              <div>
                <h2>{text.wordbook.wordCount({ count: totalCount })}</h2>
                {totalCount > 0 && (
                  <p>
                    {sourceBookCount > 0
                      ? text.wordbook.fromBooks({ count: sourceBookCount })
                      : text.wordbook.includesDictionaryNote}
                  </p>
                )}
              </div>
            ) : (
              <Skeleton width="8rem" height="1.4rem" />
            )}
          </div>
          {anyWords && (
            <SelectField<WordbookSort>
              quiet
              label={text.wordbook.sortBy}
              value={sort}
              options={[
                { value: 'RECENT', label: text.wordbook.recentlyAdded },
                { value: 'ALPHABETICAL', label: text.wordbook.alphabetical },
              ]}
              onChange={(chosen) => void list.ask({ sort: chosen }, true)}
            />
          )}
        </div>
        {anyWords && (
          <RecallModeControl
            mode={recallMode}
            onChanged={onRecallMode}
            subject={text.wordbook.listedWords}
            data-testid="wordbook-recall-mode-control"
          />
        )}
      </Card>
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // The empty change leaves the question as it is, and true asks at once instead of after
          // the pause that typing gets.
          void list.ask({}, true);
        }}
      >
        <SearchFieldBar
          label={japanese ? text.dictionary.searchHintJapanese : text.wordbook.searchHint}
          value={search}
          onChange={(typed, unfinished) => {
            // Unfinished text isn't asked for and doesn't enter the question. Finished text goes
            // without true, so quick typing leads to one request and not to one per letter.
            if (!unfinished) void list.ask({ search: typed });
          }}
          data-testid="wordbook-search"
        />
      </form>
      {message && (
        <Notice
          tone="sun"
          action={
            <IconButton
              icon="refresh"
              label={text.shell.retry}
              busy={loading}
              onClick={() => {
                // Forgetting comes first, so that a notice set during the new load isn't wiped by
                // it.
                wordbook.forgetNotice();
                void list.words.load();
              }}
            />
          }
        >
          {message}
        </Notice>
      )}
    </>
  );
}

/** What became of the last changes, if the user should know. */
function noticeOf({ notice, queue }: Wordbook, text: ReturnType<typeof useText>): string | null {
  // The notice decides whether anything is said; waiting changes alone stay silent. With a notice
  // and two changes in the queue the text gives the count 2, and with an empty queue it is the
  // text for that notice.
  if (notice === null) return null;
  return queue.length > 0 ? text.wordbook.pendingChanges({ count: queue.length }) : text.wordbook.syncStatus[notice];
}
