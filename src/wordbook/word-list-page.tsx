import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { AudioActivitySyncQueue } from '../audio/audio-activity-queue';
import type { LearningVoice } from '../audio/learning-voice';
import { ContentLanguageChoiceView, isContentLocaleError } from '../books/content-language-choice-view';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import { useBookSound } from '../lessons/use-book-sound';
import type { AudioDevice } from '../platform/audio-backend';
import { Announcement } from '../ui/announcement';
import { LongList } from '../ui/long-list';
import { MainTabPageFrame } from '../ui/main-tab-frame';
import { MorePagesView } from '../ui/more-pages-view';
import { usePages } from '../ui/pages';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { LoadingView } from '../ui/spinner';
import { EmptyStateView, RetryMessageView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import type { VocabularyRecallMode } from '../words/recall-mode-control';
import { searchTextOf } from '../words/search-text';
import { useWordChange } from '../words/use-word-change';
import type { WordbookStore } from '../words/wordbook-store';
import type { WordbookWord } from '../words/wordbook-word';
import { findRemovableSource } from './shown-words';
import { useShownWords } from './use-shown-words';
import { WordListHeader } from './word-list-header';
import type { WordListPageState } from './word-list-page-state';
import styles from './word-list-page.module.css';
import { WordListTile } from './word-list-tile';

const { useText } = textsOf('wordbook');

interface WordListPageProps {
  readonly list: WordListPageState;
  readonly wordbook: WordbookStore;
  readonly audioDevice: AudioDevice;
  readonly audioActivity: AudioActivitySyncQueue;
}

/** All kept words, to look through, to hear, and to test oneself with. */
export function WordListPage({ list, wordbook, audioDevice, audioActivity }: WordListPageProps) {
  const text = useText();
  const sound = useBookSound(audioDevice, audioActivity);
  const { shown, answered, failure, showingLocalWords, loading } = useShownWords(list, wordbook);
  const [recallMode, setRecallMode] = useState<VocabularyRecallMode>('showAll');
  const searching = useStore(list.question, ({ search }) => searchTextOf(search) !== '');
  const locale = useStore(list.words.preference.state, (language) => language.locale);
  const load = useCallback(() => list.words.load(), [list]);

  useEffect(() => list.follow(), [list]);
  // A user who comes back from a word finds the list as it was: it isn't loaded again.
  const asked = useRef(false);
  useEffect(() => {
    if (!asked.current) void load();
    asked.current = true;
  }, [load]);

  if (isContentLocaleError(failure) && !loading) {
    return (
      <MainTabPageFrame tab="wordbook" title={text.shell.wordbook}>
        <ContentLanguageChoiceView error={failure} preference={list.words.preference} onRetry={() => void load()} />
      </MainTabPageFrame>
    );
  }
  const hasWords = (shown?.words.length ?? 0) > 0;
  const notice = showingLocalWords ? text.wordbook.savedRecordsShown : failure === null ? null : describeErrorForUser(failure);
  return (
    <MainTabPageFrame tab="wordbook" title={text.shell.wordbook}>
      <PullToRefresh onRefresh={load} />
      <WordListHeader
        {...{ list, wordbook, shown, loading, recallMode }}
        notice={hasWords ? notice : null}
        failed={!hasWords && failure !== null}
        onRecallMode={setRecallMode}
      />
      <Announcement>
        {answered &&
          searching &&
          (hasWords ? text.wordbook.wordCount({ count: shown?.totalCount ?? 0 }) : text.wordbook.noMatches)}
      </Announcement>
      {shown && hasWords && sound ? (
        <Words key={`${recallMode} ${locale}`} {...{ words: shown.words, list, wordbook, recallMode }} voice={sound.voice} />
      ) : !answered && failure === null ? (
        <LoadingView />
      ) : failure === null ? (
        <NoWords list={list} searching={searching} />
      ) : (
        <RetryMessageView
          title={text.wordbook.loadFailed}
          message={notice}
          busy={loading}
          onRetry={() => void load()}
          data-testid="wordbook-load-retry"
        />
      )}
      {answered && <MorePagesView pages={list.more} />}
    </MainTabPageFrame>
  );
}

interface WordsProps {
  readonly words: readonly WordbookWord[];
  readonly list: WordListPageState;
  readonly wordbook: WordbookStore;
  readonly recallMode: VocabularyRecallMode;
  readonly voice: LearningVoice;
}

/** The cards themselves. Another way to test oneself, or another language of meanings, hides everything again. */
function Words({ words, list, wordbook, recallMode, voice }: WordsProps) {
  const pages = usePages();
  const changeWord = useWordChange();
  const [revealedWordKeys, setRevealedWordKeys] = useState<readonly string[]>([]);
  const writable = useStore(wordbook.wordbook, () => wordbook.isWordbookWritable);
  // Shared by all cards, so that a tap on one doesn't draw the others again.
  const actions = useMemo(
    () => ({
      askAgain: list.askAgain,
      open: ({ wordKey }: WordbookWord) => void pages.push('word', { wordKey }),
      prepare: ({ wordKey }: WordbookWord) => pages.prepare('word', { wordKey }),
      reveal: (wordKey: string) =>
        setRevealedWordKeys((before) =>
          before.includes(wordKey) ? before.filter((other) => other !== wordKey) : [...before, wordKey],
        ),
      remove(word: WordbookWord) {
        const source = findRemovableSource(word);
        if (source) changeWord(word.word, false, (wanted) => wordbook.setSourceWordInWordbook(word, source, wanted));
      },
    }),
    [pages, changeWord, wordbook, list],
  );
  const draw = useCallback(
    (word: WordbookWord) => (
      <WordListTile
        {...{ word, voice, recallMode, actions }}
        revealed={revealedWordKeys.includes(word.wordKey)}
        removable={writable && findRemovableSource(word) !== null}
      />
    ),
    [voice, recallMode, actions, revealedWordKeys, writable],
  );
  return (
    <div className={styles.list}>
      <LongList items={words} className={styles.words} keyOf={keyOfWord} draw={draw} />
    </div>
  );
}

const keyOfWord = ({ wordKey }: WordbookWord) => wordKey;

/** Nothing was kept yet, or nothing fits the search. */
function NoWords({ list, searching }: { readonly list: WordListPageState; readonly searching: boolean }) {
  const text = useText();
  const pages = usePages();
  const japanese = useStore(list.words.preference.state, ({ locale }) => locale === 'ja');
  return searching ? (
    <EmptyStateView
      icon="search"
      title={text.wordbook.noMatches}
      message={japanese ? text.wordbook.noMatchesNoteJapanese : text.wordbook.noMatchesNote}
      actionLabel={text.shell.clearSearch}
      onAction={() => void list.ask({ search: '' }, true)}
    />
  ) : (
    <EmptyStateView
      icon="wordbook"
      title={text.wordbook.empty}
      message={text.wordbook.emptyNote}
      actionLabel={text.wordbook.goToBookshelf}
      onAction={() => pages.go('bookshelf')}
    />
  );
}
