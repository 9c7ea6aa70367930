import { Activity, useCallback, useState } from 'react';
import { WordLookupPanel } from '../dictionary/word-lookup-panel';
import { textsOf } from '../l10n/use-text';
import type { BookStudy, BookStudyServices } from '../lessons/book-study';
import { useBookSound } from '../lessons/use-book-sound';
import type { AudioDevice } from '../platform/audio-backend';
import type { Speech } from '../platform/speech';
import type { BookExercises, BookExercisesServices } from '../practice/book-exercises';
import { ExercisePage } from '../practice/exercise-page';
import type { Step } from '../practice/exercise-tools';
import type { TypingSoundPlayer } from '../practice/typing-sound-player';
import type { ReaderServices } from '../reader/reader-session';
import { ReaderView } from '../reader/reader-view';
import { classes } from '../ui/classes';
import { useLeaveGuard, usePages } from '../ui/pages';
import styles from './book-destinations.module.css';
import { BookWordbookSyncCard } from './book-wordbook-sync-card';
import { destinationLook, groupDestinations, practiceSessionKey, type LearningDestination } from './destinations';
import { LearningDestinationPage } from './learning-destination-page';
import { LearningSectionView } from './learning-section-view';
import { useBookWords, type BookWordsServices } from './use-book-words';
import { useReaderPage } from './use-reader-page';

const { useText } = textsOf('learning', 'practice');

export interface BookDestinationServices {
  readonly words: BookWordsServices;
  readonly audioDevice: AudioDevice;
  readonly speech: Speech;
  readonly keySounds: TypingSoundPlayer;
  readonly reader: ReaderServices;
  readonly study: Omit<BookStudyServices, 'readMore'>;
  readonly exercises: BookExercisesServices;
}

interface BookDestinationsProps {
  readonly services: BookDestinationServices;
  readonly bookKey: string;
  readonly destinations: readonly LearningDestination[];
  readonly selected: LearningDestination;
  readonly study: BookStudy;
  /** Null until the content has arrived. */
  readonly exercises: BookExercises | null;
  readonly locale: string;
  readonly page: number | null;
  readonly onPage: (pageNumber: number) => void;
  readonly onReaderDone: () => void;
  readonly onSelect: (destination: LearningDestination) => void;
}

/** Every part of the book, each as it was left. Only one is seen, and one player speaks for all. */
export function BookDestinations({
  services,
  bookKey,
  destinations,
  selected,
  study,
  exercises,
  locale,
  page,
  onPage,
  onReaderDone,
  onSelect,
}: BookDestinationsProps) {
  const text = useText();
  const pages = usePages();
  const sound = useBookSound(services.audioDevice, services.reader.audioActivity);
  const readerPage = useReaderPage(page, onPage);
  const { reader } = readerPage;
  // Otherwise a recording would go on under the panel of a word. A press continues it from there.
  const pauseSound = useCallback(() => {
    if (sound?.voice.pressed.get()?.sound === 'playing') void sound.player.pausePlayback();
    else sound?.voice.silence();
  }, [sound]);
  const { lookups, lookUpWord, lookUpReaderWord } = useBookWords(services.words, bookKey, pauseSound);
  const [opened] = useState(() => new Set<string>());
  // Also where the operators don't show the learning sections.
  const itemOf = (english: string) => {
    const items = study.content.state.get().content?.learningSections.flatMap((section) => section.items);
    return items?.find(({ headword }) => headword === english);
  };
  const { speech, keySounds } = services;
  const device = { speech, keySounds, lifecycle: services.reader.lifecycle };
  const reopen = () => {
    study.content.clear();
    void study.content.load();
  };
  const inOrder = groupDestinations(destinations, text).flatMap((group) => group.destinations);
  const onwardFrom = (destination: LearningDestination): Step => {
    const next = inOrder[inOrder.indexOf(destination) + 1];
    const part = next ? destinationLook(next, text).title : text.shell.bookshelf;
    return { label: text.practice.nextPart({ part }), icon: 'next', go: () => (next ? onSelect(next) : pages.go('bookshelf')) };
  };
  useLeaveGuard(useCallback(async () => (await reader.current?.confirmLeaveDuringFollowAlong()) ?? true, [reader]));
  return (
    <div className={styles.stage}>
      {sound &&
        destinations.map((destination, index) =>
          destination.kind === 'reader' ? (
            // Only out of sight: it keeps its place, its pictures and its session.
            <div key={destination.id} className={classes(styles.reader, destination !== selected && styles.away)}>
              <ReaderView
                ref={reader}
                services={services.reader}
                bookKey={bookKey}
                player={sound.player}
                active={destination === selected}
                firstPage={page ?? 1}
                onPage={readerPage.onPage}
                onBadge={onReaderDone}
                onWord={lookUpReaderWord}
              />
            </div>
          ) : (
            <Activity key={destination.id} mode={destination === selected ? 'visible' : 'hidden'}>
              <LearningDestinationPage
                study={study}
                data-testid={`learning-section-content-${index}`}
                scrollTestId={
                  destination.id === 'original-typing'
                    ? 'original-typing-scroll'
                    : `learning-section-scroll-${practiceSessionKey(destination)}`
                }
              >
                <BookWordbookSyncCard wordbook={services.study.wordbook} bookKey={bookKey} />
                {destination.kind === 'exercise'
                  ? destination.exercise &&
                    exercises && (
                      <ExercisePage
                        exercise={destination.exercise}
                        onward={onwardFrom(destination)}
                        look={destinationLook(destination, text)}
                        tools={{ ...device, lookUpWord, exercises, voice: sound.voice, locale, itemOf, opened, reopen }}
                      />
                    )
                  : destination.items && (
                      <LearningSectionView
                        code={destination.code}
                        items={destination.items}
                        bookKey={bookKey}
                        wordbook={services.study.wordbook}
                        study={study}
                        voice={sound.voice}
                        locale={locale}
                        lookUpWord={lookUpWord}
                      />
                    )}
              </LearningDestinationPage>
            </Activity>
          ),
        )}
      {sound && <WordLookupPanel lookups={lookups} voice={sound.voice} wordbook={services.words.wordbook} />}
    </div>
  );
}
