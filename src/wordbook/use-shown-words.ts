import { useMemo } from 'react';
import { useStore } from '../ui/use-store';
import type { WordbookStore } from '../words/wordbook-store';
import { mergeWordListPage, savedWords, type ShownWords } from './shown-words';
import type { WordList } from './word-list';

interface WordsInView {
  /** Null until something is known. */
  readonly shown: ShownWords | null;
  /** They are what this device has kept, because the service didn't answer. */
  readonly saved: boolean;
  readonly failure: unknown;
  readonly loading: boolean;
}

/** The words that were asked for, as they stand at this moment. */
export function useShownWords(list: WordList, store: WordbookStore): WordsInView {
  const question = useStore(list.question);
  const { content, failure, loading } = useStore(list.words.state);
  const wordbook = useStore(store.wordbook);
  const locale = useStore(list.words.preference.state, () => list.words.preference.contentLocaleForScope());
  const unanswered = failure !== null && content?.question !== question;
  const shown = useMemo(() => {
    if (unanswered) return savedWords(wordbook, question, locale);
    return content && mergeWordListPage(content, question, wordbook, locale);
  }, [unanswered, content, question, wordbook, locale]);
  return { shown, saved: unanswered && (shown?.words.length ?? 0) > 0, failure, loading };
}
