import { useLayoutEffect, useRef } from 'react';
import { useText } from '../l10n/use-text';
import { PressCard } from '../ui/card';
import { Icon } from '../ui/icon';
import { Picture } from '../ui/picture';
import { badgeDetails, BookBadges } from './book-cover-tile';
import type { CatalogBook } from './catalog';
import type { RecentBookVisit } from './recent-books';
import styles from './recent-books-strip.module.css';
import { recentVisitTimeText } from './recent-visit-time';

export interface RecentBookEntry {
  readonly book: CatalogBook;
  readonly visit: RecentBookVisit;
}

interface SharedProps {
  readonly signedIn: boolean;
  readonly onPress: (book: CatalogBook) => void;
  readonly onOpen: (book: CatalogBook) => void;
}

interface RecentBooksStripProps extends SharedProps {
  readonly entries: readonly RecentBookEntry[];
  readonly badgeCountFor: (book: CatalogBook) => number | null;
}

/** The books that the child opened last, to go on with them. */
export function RecentBooksStrip({ entries, badgeCountFor, ...shared }: RecentBooksStripProps) {
  const text = useText();
  const cards = useRef<HTMLDivElement>(null);
  const latest = entries[0]?.book.bookKey;
  // The browser keeps the card in view that stood first. The book just read would then arrive out of sight.
  useLayoutEffect(() => void cards.current?.scrollTo({ left: 0 }), [latest]);
  return (
    <section className={styles.strip}>
      <header className={styles.header}>
        <Icon name="clock" size={22} />
        <h2>{text.bookshelf.recentlyVisited}</h2>
        <span>{text.bookshelf.recentBookCount({ count: entries.length })}</span>
      </header>
      <div ref={cards} className={styles.cards} data-testid="recent-books-scroll">
        {entries.map((entry) => (
          <RecentBookCard key={entry.book.bookKey} {...shared} entry={entry} badgeCount={badgeCountFor(entry.book)} />
        ))}
      </div>
    </section>
  );
}

interface RecentBookCardProps extends SharedProps {
  readonly entry: RecentBookEntry;
  readonly badgeCount: number | null;
}

function RecentBookCard({ entry: { book, visit }, badgeCount, signedIn, onPress, onOpen }: RecentBookCardProps) {
  const text = useText();
  const { bookKey, title } = book;
  const visited = recentVisitTimeText(visit.visitedAt, text);
  const level = text.readingLevels[book.level].shortLabel;
  return (
    <PressCard
      padding="none"
      className={styles.card}
      data-testid={`recent-book-${bookKey}`}
      aria-label={text.bookshelf.recentBookSpoken({ title, visited, details: badgeDetails(badgeCount, signedIn, text) })}
      aria-description={level}
      onPointerDown={() => onPress(book)}
      onClick={() => onOpen(book)}
    >
      <Picture address={book.coverUrl} icon="book" className={styles.cover} data-testid={`recent-book-cover-${bookKey}`} />
      <span className={styles.texts}>
        <span className={styles.title} lang="en" data-testid={`recent-book-title-${bookKey}`}>
          {title}
        </span>
        <span className={styles.visited}>
          {level} · {visited}
        </span>
        <span className={styles.badges} data-testid={`recent-book-badge-${bookKey}`}>
          <BookBadges count={badgeCount} signedIn={signedIn} text={text} />
        </span>
      </span>
    </PressCard>
  );
}
