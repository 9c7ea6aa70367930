import { useMemo, type RefObject } from 'react';
import { useText } from '../l10n/use-text';
import { NoticeStrip } from '../ui/notice-strip';
import { useStore } from '../ui/use-store';
import { BookCoverTile } from './book-cover-tile';
import { BookshelfLevelSection } from './bookshelf-level-section';
import { BookshelfLevelTabs } from './bookshelf-level-tabs';
import styles from './bookshelf-list.module.css';
import type { BookshelfService } from './bookshelf-service';
import type { CatalogBook, LearningBookSummary } from './catalog';
import { useOpenBook } from './open-book';
import { fennostradaLevels, type FennostradaLevel } from './reading-level';
import type { RecentBookVisit } from './recent-books';
import { RecentBooksStrip, type RecentBookEntry } from './recent-books-strip';

interface BookshelfListProps {
  readonly books: readonly CatalogBook[];
  readonly bookshelf: BookshelfService;
  readonly signedIn: boolean;
  /** What scrolls the list. */
  readonly scroller: RefObject<HTMLElement | null>;
  readonly openAt: FennostradaLevel | undefined;
  readonly onReload: () => void;
}

export function BookshelfList({ books, bookshelf, signedIn, scroller, openAt, onReload }: BookshelfListProps) {
  const text = useText();
  const { openBook, prepareBook, bookLanguageDialog } = useOpenBook(bookshelf.preference);
  const visits = useStore(bookshelf.recentVisits.state);
  const learning = useStore(bookshelf.learning.state);
  const newsFailed = useStore(bookshelf.books.state, ({ failure }) => failure !== null);
  const levels = useMemo(() => booksByLevel(books), [books]);
  const recent = useMemo(() => recentBookEntries(books, visits.content ?? []), [books, visits.content]);
  const badgeCountFor = useMemo(() => badgeCounts(learning.content), [learning.content]);
  // Without a connection everything fails at once, and the page has said so above.
  const notices = [
    ...(visits.failure === null || newsFailed ? [] : [text.bookshelf.loadRecentFailed]),
    ...(learning.failure === null || newsFailed ? [] : [text.bookshelf.loadActivityFailed]),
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
      <NoticeStrip messages={notices} busy={visits.loading || learning.loading} onRetry={onReload} />
      {fennostradaLevels.map((level) => (
        <BookshelfLevelSection key={level} level={level} books={levels[level]}>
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
