import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { Card } from '../ui/card';
import { IconTile } from '../ui/icon-tile';
import { Notice } from '../ui/notice';
import { SelectField } from '../ui/select-field';
import { SearchField } from '../ui/text-field';
import { useStore } from '../ui/use-store';
import { RecallModeControl, type VocabularyRecallMode } from '../words/recall-mode-control';
import type { Wordbook } from '../words/wordbook';
import type { WordbookStore } from '../words/wordbook-store';
import type { ShownWords } from './shown-words';
import type { WordList } from './word-list';
import styles from './word-list-header.module.css';
import type { WordbookSort } from './wordbook-service';

const { useText } = textsOf('wordbook');

interface WordListHeaderProps {
  readonly list: WordList;
  readonly wordbook: WordbookStore;
  /** Null until something is known. */
  readonly shown: ShownWords | null;
  readonly loading: boolean;
  readonly failed: boolean;
  /** What is to be said of the words that are shown. */
  readonly notice: string | null;
  readonly recallMode: VocabularyRecallMode;
  readonly onRecallMode: (mode: VocabularyRecallMode) => void;
}

/** How many words there are, and all ways to look at them. */
export function WordListHeader(props: WordListHeaderProps) {
  const { list, wordbook, shown, loading, failed, notice, recallMode, onRecallMode } = props;
  const text = useText();
  const { search, sort } = useStore(list.question);
  const waiting = useStore(wordbook.wordbook, (words) => noticeOf(words, text));
  const { totalCount, sourceBookCount } = shown ?? { totalCount: 0, sourceBookCount: 0 };
  const message = notice ?? waiting;
  return (
    <>
      <Card className={styles.summary}>
        <div className={styles.counts}>
          <IconTile icon="wordbook" tone="sun" />
          <div className={styles.texts}>
            <h2>{failed ? text.wordbook.unavailable : text.wordbook.wordCount({ count: totalCount })}</h2>
            <p>
              {failed
                ? text.wordbook.reloadWhenOnline
                : sourceBookCount > 0
                  ? text.wordbook.fromBooks({ count: sourceBookCount })
                  : text.wordbook.includesDictionaryNote}
            </p>
          </div>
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
        </div>
        {totalCount > 0 && (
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
          event.preventDefault();
          void list.ask({}, true);
        }}
      >
        <SearchField
          label={text.wordbook.searchHint}
          value={search}
          onChange={(typed) => void list.ask({ search: typed })}
          data-testid="wordbook-search"
        />
      </form>
      {message && (
        <Notice
          tone="sun"
          action={<IconButton icon="refresh" label={text.shell.retry} busy={loading} onClick={() => void list.words.load()} />}
        >
          {message}
        </Notice>
      )}
    </>
  );
}

/** What became of the last changes, when that is worth a word. */
function noticeOf({ notice, queue }: Wordbook, text: ReturnType<typeof useText>): string | null {
  if (notice === null) return null;
  return queue.length > 0 ? text.wordbook.pendingChanges({ count: queue.length }) : text.wordbook.syncStatus[notice];
}
