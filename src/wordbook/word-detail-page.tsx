/*
 * Shows one word in two steps: the header can be drawn from the card on the device while a loader
 * asks for the details, and the sentences follow once these arrive. Header, sentences and lookup
 * panel share one voice, so a sound started in one place can be silenced from another. Removal is
 * offered only while the wordbook is writable and the word has a source by which it can be
 * removed.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { AudioActivitySyncQueue } from '../audio/audio-activity-queue';
import { ContentLoadView } from '../books/content-load-view';
import { ContentLoader } from '../books/content-loader';
import type { DictionaryService } from '../dictionary/dictionary-service';
import { WordLookupPanel } from '../dictionary/word-lookup-panel';
import { WordLookups } from '../dictionary/word-lookups';
import { textsOf } from '../l10n/use-text';
import { useBookSound } from '../lessons/use-book-sound';
import type { WordLookup } from '../lessons/word-lookup';
import type { AudioDevice } from '../platform/audio-backend';
import { PageFrame } from '../ui/page-frame';
import { usePages } from '../ui/pages';
import { useStore } from '../ui/use-store';
import { useWordChange } from '../words/use-word-change';
import type { WordbookStore } from '../words/wordbook-store';
import type { WordbookWord } from '../words/wordbook-word';
import { findRemovableSource } from './shown-words';
import { WordDetailHeader } from './word-detail-header';
import { sendChanges } from './word-list-page-state';
import type { AskAgain } from './word-sounds';
import { WordSources } from './word-sources';
import type { WordbookService } from './wordbook-service';

const { useText } = textsOf('wordbook');

interface WordDetailPageProps {
  readonly wordKey: string;
  readonly service: WordbookService;
  readonly dictionary: DictionaryService;
  readonly wordbook: WordbookStore;
  readonly audioDevice: AudioDevice;
  readonly audioActivity: AudioActivitySyncQueue;
}

/** One kept word: all it means, and every sentence in which it was met. */
export function WordDetailPage({ wordKey, service, dictionary, wordbook, audioDevice, audioActivity }: WordDetailPageProps) {
  const text = useText();
  const sound = useBookSound(audioDevice, audioActivity);
  const removal = useRemoval(wordbook);
  // The initializer runs once per mount, so the open lookup survives each render. A changed
  // dictionary or wordbook prop would not reach it.
  const [lookups] = useState(() => new WordLookups(dictionary, wordbook));
  // A loader belongs to one word key. With another key a new one is made, and as both effects
  // below depend on it, following and loading start over with it.
  const detail = useMemo(() => {
    const { preference } = service.content;
    // The service knows a word that was just kept once it has that change.
    const ask = async () => (await sendChanges(wordbook), service.fetchWordbookWordDetail(wordKey));
    return new ContentLoader({ preference, ask });
  }, [service, wordbook, wordKey]);
  const askAgain: AskAgain = useCallback((again) => service.fetchWordbookWordDetail(again), [service]);
  // What follow returns is passed on to React as the cleanup. The load below is wrapped in void,
  // because an effect must not return a promise.
  useEffect(() => detail.follow(), [detail]);
  useEffect(() => void detail.load(), [detail]);
  const lookUpSentenceWord = useCallback(
    (lookup: WordLookup) => {
      sound?.voice.silence();
      lookups.open({ ...lookup, context: 'wordbook' }, null);
    },
    [lookups, sound],
  );

  // Until the details arrive, the card from the list is shown.
  const word = useStore(detail.state, ({ content }) => {
    // The saved card counts only if its language is the one wanted now; otherwise the header would
    // first show meanings in another language and then switch.
    const known = wordbook.wordbook.get().cards.get(wordKey);
    return content?.word ?? (known?.displayLocale === detail.preference.contentLocaleForScope() ? known : null);
  });
  // This return has to stay below all hooks, since React needs the same hooks in the same order on
  // each render.
  if (!sound) return null;
  const { voice } = sound;
  return (
    <PageFrame title={text.wordbook.wordDetails}>
      {word && <WordDetailHeader key={word.wordKey} {...{ word, voice, askAgain }} onRemove={removal(word)} />}
      <ContentLoadView loader={detail} {...(word ? {} : { title: text.wordbook.loadFailed })}>
        {(found) => (
          <WordSources word={found.word} sources={found.contexts} {...{ voice, askAgain }} lookUpWord={lookUpSentenceWord} />
        )}
      </ContentLoadView>
      <WordLookupPanel lookups={lookups} voice={voice} wordbook={wordbook} />
    </PageFrame>
  );
}

/** Removes a word and leads back to the others, where it can still be restored. Undefined for a word that has to stay. */
function useRemoval(wordbook: WordbookStore): (word: WordbookWord) => (() => void) | undefined {
  const pages = usePages();
  const changeWord = useWordChange();
  const writable = useStore(wordbook.wordbook, () => wordbook.isWordbookWritable);
  return (word) => {
    // A dictionary source qualifies even with revisionId 0, other types need one above 0, and both
    // need a sourceRefId. Without such a source there is no handler, which disables the button in
    // the header.
    const source = findRemovableSource(word);
    if (!source || !writable) return undefined;
    return () => {
      // The wanted state is taken from the argument and not fixed to false, so the same word and
      // source can serve to remove and to restore.
      changeWord(word.word, false, (wanted) => wordbook.setSourceWordInWordbook(word, source, wanted));
      void pages.back();
    };
  };
}
