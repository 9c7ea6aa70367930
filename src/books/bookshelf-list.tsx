import { useMemo, type RefObject } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import { useText } from '../l10n/use-text';
import { BookCoverTile } from './book-cover-tile';
import { BookshelfLevelSection } from './bookshelf-level-section';
import { BookshelfLevelTabs } from './bookshelf-level-tabs';
import styles from './bookshelf-list.module.css';
import { NoticeStrip } from '../ui/notice-strip';
import type { Bookshelf } from './bookshelf-service';
import type { CatalogBook, LearningBookSummary } from './catalog';
import type { ContentLocalePreference } from './content-locale-preference';
import { useOpenBook } from './open-book';
import { fennostradaLevels, type FennostradaLevel } from './reading-level';
import { RecentBooksStrip, type RecentBookEntry } from './recent-books-strip';
import type { RecentBookVisit } from './recent-books';

interface BookshelfListProps extends Bookshelf {
  readonly books: readonly CatalogBook[];
  readonly signedIn: boolean;
  readonly preference: ContentLocalePreference;
  /** What scrolls the list. */
  readonly scroller: RefObject<HTMLElement | null>;
  readonly openAt: FennostradaLevel | undefined;
  readonly onReload: () => void;
}

export function BookshelfList({ books, signedIn, preference, scroller, openAt, onReload, ...shelf }: BookshelfListProps) {
  const text = useText();
  const { openBook, prepareBook, bookLanguageDialog } = useOpenBook(preference);
  const levels = useMemo(() => booksByLevel(books), [books]);
  const recent = useMemo(() => recentBookEntries(books, shelf.recentVisits), [books, shelf.recentVisits]);
  const badgeCountFor = useMemo(() => badgeCounts(shelf.learningSummaries), [shelf.learningSummaries]);
  const notices = [
    ...(shelf.failure === null ? [] : [describeErrorForUser(shelf.failure)]),
    ...(shelf.recentFailed ? [text.bookshelf.loadRecentFailed] : []),
    ...(shelf.learningFailed ? [text.bookshelf.loadActivityFailed] : []),
  ];
  return (
    <div className={styles.list}>
      {recent.length > 0 && (
        <RecentBooksStrip
          entries={recent}
          signedIn={signedIn}
          badgeCountFor={badgeCountFor}
          onPress={prepareBook}
          onOpen={openBook}
        />
      )}
      <BookshelfLevelTabs
        scroller={scroller}
        counts={{ beginner: levels.beginner.length, intermediate: levels.intermediate.length, advanced: levels.advanced.length }}
        openAt={openAt}
      />
      <NoticeStrip messages={notices} busy={shelf.loading} onRetry={onReload} />
      {fennostradaLevels.map((level) => (
        <BookshelfLevelSection key={level} level={level} books={levels[level]} scroller={scroller}>
          {(book) => (
            <BookCoverTile
              key={book.bookKey}
              book={book}
              badgeCount={badgeCountFor(book)}
              signedIn={signedIn}
              text={text}
              onPress={prepareBook}
              onOpen={openBook}
            />
          )}
        </BookshelfLevelSection>
      ))}
      {bookLanguageDialog}
    </div>
  );
}

function booksByLevel(books: readonly CatalogBook[]): Readonly<Record<FennostradaLevel, readonly CatalogBook[]>> {
  const of = (wanted: FennostradaLevel) => books.filter(({ level }) => level === wanted);
  return { beginner: of('beginner'), intermediate: of('intermediate'), advanced: of('advanced') };
}

/** Books that have left the catalog since are skipped. */
function recentBookEntries(books: readonly CatalogBook[], visits: readonly RecentBookVisit[]): readonly RecentBookEntry[] {
  return visits.flatMap((visit) => {
    const book = books.findLast(({ bookKey }) => bookKey === visit.bookKey);
    return book ? [{ book, visit }] : [];
  });
}

/** What was earned in another edition of a book doesn't count for this one. */
function badgeCounts(summaries: readonly LearningBookSummary[] | null): (book: CatalogBook) => number | null {
  if (!summaries) return () => null;
  const edition = ({ bookKey, revisionId }: CatalogBook | LearningBookSummary) => `${revisionId} ${bookKey}`;
  const counts = new Map(summaries.toReversed().map((summary) => [edition(summary), summary.badgeCount]));
  return (book) => counts.get(edition(book)) ?? 0;
}
