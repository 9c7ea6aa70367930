import { useMemo } from 'react';
import { useLoaded } from '../ui/use-loaded';
import { useStore } from '../ui/use-store';
import type { WordbookStore } from '../words/wordbook-store';
import { mergeWordListPage, savedWords, type ShownWords } from './shown-words';
import type { WordListPageState } from './word-list-page-state';

interface WordsInView {
  /** Null until something is known. */
  readonly shown: ShownWords | null;
  /** True when the service didn't answer and these are the words saved on the device. */
  readonly showingLocalWords: boolean;
  /** True when the service has answered this search: the list can go on. */
  readonly answered: boolean;
  readonly failure: unknown;
  readonly loading: boolean;
}

/** The words that were asked for, as they stand at this moment. */
export function useShownWords(list: WordListPageState, store: WordbookStore): WordsInView {
  const question = useStore(list.question);
  const { content, failure, loading } = useLoaded(list.words);
  const wordbook = useStore(store.wordbook);
  const locale = useStore(list.words.preference.state, () => list.words.preference.contentLocaleForScope());
  const answered = content?.question === question;
  const shown = useMemo(() => {
    // Until a new search is answered, the last answer is used.
    if (content && (answered || failure === null)) return mergeWordListPage(content, question, wordbook, locale);
    const saved = savedWords(wordbook, question, locale);
    return saved.words.length > 0 || failure !== null ? saved : null;
  }, [content, answered, failure, question, wordbook, locale]);
  const showingLocalWords = failure !== null && !answered && (shown?.words.length ?? 0) > 0;
  return { shown, showingLocalWords, answered, failure, loading };
}
