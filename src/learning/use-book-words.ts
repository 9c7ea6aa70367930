import { useCallback, useState } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import { errorKind, StateError } from '../base/errors';
import type { DictionaryService } from '../dictionary/dictionary-service';
import { WordLookups } from '../dictionary/word-lookups';
import { logWarn, stackTraceOf } from '../foundation/logger';
import { textsOf } from '../l10n/use-text';
import type { WordLookup } from '../lessons/word-lookup';
import type { ReaderSentence } from '../reader/reader-model';
import type { ReaderWord } from '../reader/reader-words';
import { useMessenger } from '../ui/messenger-view';
import type { WordbookStore } from '../words/wordbook-store';

const { currentText } = textsOf('dictionary');

export interface BookWordsServices {
  readonly dictionary: DictionaryService;
  readonly wordbook: WordbookStore;
}

/** Makes every English word of a book a way into the dictionary. */
export function useBookWords({ dictionary, wordbook }: BookWordsServices, bookKey: string, voice: LearningVoice | undefined) {
  const { showToast } = useMessenger();
  const [lookups] = useState(() => new WordLookups(dictionary, wordbook));

  /** Looks up a word in the learning sections and exercises. */
  const lookUpWord = useCallback(
    (lookup: WordLookup) => {
      // Otherwise a recording would go on under the panel of the word.
      voice?.pause();
      try {
        const revisionId = wordbook.findWordStateEntry(bookKey)?.revisionId ?? 0;
        if (revisionId < 1) throw new StateError('当前绘本版本尚未加载，不能校验查词来源');
        lookups.open(lookup, { bookKey, revisionId });
      } catch (error) {
        logWarn('LearningDictionary', `open_failed type=${errorKind(error)}`, error, stackTraceOf(error));
        showToast(currentText().dictionary.wordLookupUnavailable, { tone: 'error' });
      }
    },
    [lookups, wordbook, bookKey, voice, showToast],
  );

  /** For the story itself. */
  const lookUpReaderWord = useCallback(
    (revisionId: number, { displayText, translation }: ReaderSentence, { surfaceWord, readerWordId }: ReaderWord) => {
      const explained = dictionary.preference.contentLocaleForScope(bookKey) !== 'en';
      const lookup = { word: surfaceWord, sentence: displayText, translation: explained ? translation : '', readerWordId };
      lookups.open(lookup, { bookKey, revisionId });
    },
    [lookups, dictionary, bookKey],
  );
  return { lookups, lookUpWord, lookUpReaderWord };
}
