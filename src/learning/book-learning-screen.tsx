import { Activity, useCallback, useEffect, useRef, useState } from 'react';
import type { RecentBooks } from '../books/recent-books';
import { teachingLanguageLabel } from '../books/teaching-language-label';
import { useText } from '../l10n/use-text';
import type { AudioDevice } from '../platform/audio-backend';
import type { ReaderServices } from '../reader/reader-session';
import { ReaderView } from '../reader/reader-view';
import { classes } from '../ui/classes';
import { PageFrame } from '../ui/page-frame';
import { useLeaveGuard, usePages } from '../ui/pages';
import { useWideLayout } from '../ui/screen';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import styles from './book-learning-screen.module.css';
import type { BookStudyServices } from './book-study';
import { buildLearningDestinations, destinationForRoute, type DestinationDoors, type LearningDestination } from './destinations';
import { LearningDestinationPage } from './learning-destination-page';
import { LearningSectionView } from './learning-section-view';
import type { LearningTools } from './learning-tools';
import { LearningSectionPickerSheet, LearningSectionTabsCompact } from './section-picker';
import { LearningSectionTabsWide } from './section-tabs-wide';
import { useBookSound } from './use-book-sound';
import { useBookStudy } from './use-book-study';
import { useReaderPage } from './use-reader-page';

export interface BookLearningServices extends Pick<LearningTools, 'lookUpWord'> {
  readonly audioDevice: AudioDevice;
  readonly reader: ReaderServices;
  readonly study: BookStudyServices;
  readonly recentBooks: RecentBooks;
  /** Which parts of a book are open at the moment. */
  readonly doors: () => DestinationDoors;
}

interface BookLearningScreenProps {
  readonly services: BookLearningServices;
  readonly bookKey: string;
  readonly section: string | null;
  readonly page: number | null;
}

/** The home of one book: its story, and everything that can be learned from it. */
export function BookLearningScreen({ services, bookKey, section, page }: BookLearningScreenProps) {
  const text = useText();
  const pages = usePages();
  const wide = useWideLayout();
  const sound = useBookSound(services.audioDevice, services.reader.audioActivity);
  const [study, studyState] = useBookStudy(services.study, bookKey);
  const [readerDone, setReaderDone] = useState(false);
  const [picking, setPicking] = useState(false);
  const content = studyState.status === 'ready' ? studyState.content : null;
  const destinations = buildLearningDestinations(content, services.doors(), readerDone);
  const selected = destinationForRoute(section, destinations);
  const recordVisit = useVisitRecord(services.recentBooks, bookKey);
  useEffect(() => {
    if (content) recordVisit();
  }, [content, recordVisit]);

  const address = `/learn/${encodeURIComponent(bookKey)}?section=`;
  const { reader, onPage } = useReaderPage(
    page,
    useCallback(
      (pageNumber) => {
        pages.replace(`${address}reader&page=${pageNumber}`);
        recordVisit();
        study.open();
      },
      [pages, address, recordVisit, study],
    ),
  );
  useLeaveGuard(useCallback(async () => (await reader.current?.confirmLeave()) ?? true, [reader]));
  const select = (destination: LearningDestination) => {
    setPicking(false);
    if (destination !== selected) pages.replace(address + destination.id);
  };

  const { preference } = services.study.content;
  const locale = preference.contentLocaleForScope(bookKey);
  const usualLocale = useStore(preference.state, (language) => language.locale);
  const title = content?.title ?? text.hub.bookStudy;
  if (!selected) {
    return (
      <PageFrame title={title}>
        <EmptyStateView icon="book" message={text.hub.notAvailableYet} />
      </PageFrame>
    );
  }
  return (
    <PageFrame
      title={wide ? title : <LearningSectionTabsCompact selected={selected} bookTitle={title} onOpen={() => setPicking(true)} />}
      note={
        locale !== usualLocale && (
          <span data-testid="book-current-teaching-language">
            {text.region.learningExplanations} · {teachingLanguageLabel(locale, text)}
          </span>
        )
      }
      fixed
    >
      <div className={styles.book}>
        {wide && <LearningSectionTabsWide destinations={destinations} selected={selected} onSelect={select} />}
        <div className={styles.stage}>
          {sound &&
            destinations.map((destination) =>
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
                    onPage={onPage}
                    onBadge={() => setReaderDone(true)}
                  />
                </div>
              ) : (
                <Activity key={destination.id} mode={destination === selected ? 'visible' : 'hidden'}>
                  <LearningDestinationPage study={study} preference={preference} data-testid={`learning-section-content-${destinations.indexOf(destination)}`}>
                    {destination.items && (
                      <LearningSectionView
                        code={destination.code}
                        items={destination.items}
                        bookKey={bookKey}
                        wordbook={services.study.wordbook}
                        study={study}
                        voice={sound.voice}
                        locale={locale}
                        {...(services.lookUpWord ? { lookUpWord: services.lookUpWord } : {})}
                      />
                    )}
                  </LearningDestinationPage>
                </Activity>
              ),
            )}
        </div>
      </div>
      {!wide && (
        <LearningSectionPickerSheet
          open={picking}
          onClose={() => setPicking(false)}
          destinations={destinations}
          selected={selected}
          onSelect={select}
        />
      )}
    </PageFrame>
  );
}

/** Remembers once that the book was opened: when some of it stands there, not for an address that leads nowhere. */
function useVisitRecord(recentBooks: RecentBooks, bookKey: string): () => void {
  const recorded = useRef(false);
  return useCallback(() => {
    if (!recorded.current) void recentBooks.recordRecentBookVisitSafely(bookKey);
    recorded.current = true;
  }, [recentBooks, bookKey]);
}
