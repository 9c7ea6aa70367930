import { Activity, useMemo } from 'react';
import { WordLookupPanel } from '../dictionary/word-lookup-panel';
import { textsOf } from '../l10n/use-text';
import type { BookStudy } from '../lessons/book-study';
import { useBookSound } from '../lessons/use-book-sound';
import type { AudioDevice } from '../platform/audio-backend';
import type { Speech } from '../platform/speech';
import type { BookExercises } from '../practice/book-exercises';
import { CurrentBookContext } from '../practice/current-book';
import { ExercisePage } from '../practice/exercise-page';
import type { Step } from '../practice/onward';
import type { TypingSoundPlayer } from '../practice/typing-sound-player';
import type { ReaderServices } from '../reader/reader-session';
import { ReaderView } from '../reader/reader-view';
import { classes } from '../ui/classes';
import { usePages } from '../ui/pages';
import styles from './book-destinations.module.css';
import { BookWordbookSyncCard } from './book-wordbook-sync-card';
import { destinationLook, groupDestinations, practiceSessionKey, type LearningDestination } from './destinations';
import { LearningDestinationPage } from './learning-destination-page';
import { LearningSectionView } from './learning-section-view';
import { useBookWords, type BookWordsServices } from './use-book-words';
import type { Story } from './use-story';

const { useText } = textsOf('learning', 'practice');

export interface BookDestinationServices extends BookWordsServices {
  readonly audioDevice: AudioDevice;
  readonly speech: Speech;
  readonly keySounds: TypingSoundPlayer;
  readonly reader: ReaderServices;
}

interface BookDestinationsProps {
  readonly services: BookDestinationServices;
  readonly study: BookStudy;
  /** Null until the content has arrived. */
  readonly exercises: BookExercises | null;
  readonly story: Story;
  readonly destinations: readonly LearningDestination[];
  readonly selected: LearningDestination;
}

/** Every part of the book, each as it was left. Only one is seen, and one player speaks for all. */
export function BookDestinations({ services, study, exercises, story, destinations, selected }: BookDestinationsProps) {
  const text = useText();
  const pages = usePages();
  const { bookKey } = study;
  const sound = useBookSound(services.audioDevice, services.reader.audioActivity);
  const { lookups, lookUpWord, lookUpReaderWord } = useBookWords(services, bookKey, sound?.voice);
  const locale = study.content.preference.contentLocaleForScope(bookKey);
  const book = useMemo(() => {
    if (!sound || !exercises) return null;
    const { wordbook, speech, keySounds, reader } = services;
    const { lifecycle } = reader;
    return { study, exercises, wordbook, locale, voice: sound.voice, lookUpWord, speech, keySounds, lifecycle };
  }, [services, study, exercises, locale, sound, lookUpWord]);
  if (!sound) return <div className={styles.stage} />;

  const inOrder = groupDestinations(destinations, text).flatMap((group) => group.destinations);
  const onwardFrom = (destination: LearningDestination): Step => {
    const next = inOrder[inOrder.indexOf(destination) + 1];
    const part = next ? destinationLook(next, text).title : text.shell.bookshelf;
    const go = () => (next ? pages.replace('book', { bookKey, section: next.id }) : pages.go('bookshelf'));
    return { label: text.practice.nextPart({ part }), icon: 'next', go };
  };
  return (
    <div className={styles.stage}>
      <CurrentBookContext value={book}>
        {destinations.map((destination, index) =>
          destination.kind === 'reader' ? (
            // Only out of sight: it keeps its place, its pictures and its session.
            <div key={destination.id} className={classes(styles.reader, destination !== selected && styles.away)}>
              <ReaderView
                ref={story.reader}
                services={services.reader}
                bookKey={bookKey}
                player={sound.player}
                active={destination === selected}
                firstPage={story.firstPage}
                onStands={story.onStands}
                onPage={story.openReaderAtPage}
                onBadge={story.onReadAlongBadge}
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
                <BookWordbookSyncCard />
                {destination.kind === 'learning' && destination.items && (
                  <LearningSectionView code={destination.code} items={destination.items} />
                )}
                {destination.kind === 'exercise' && destination.exercise && (
                  <ExercisePage
                    exercise={destination.exercise}
                    onward={onwardFrom(destination)}
                    look={destinationLook(destination, text)}
                  />
                )}
              </LearningDestinationPage>
            </Activity>
          ),
        )}
      </CurrentBookContext>
      <WordLookupPanel lookups={lookups} voice={sound.voice} wordbook={services.wordbook} />
    </div>
  );
}
