import { useState } from 'react';
import { Button } from '../ui/button';
import { StatisticsBadgeBookRow } from './badge-book-row';
import styles from './badge-collection.module.css';
import { badgeBookOrder, hasBadgeActivity } from './book-badges';
import type { BookStatistics } from './book-statistics';
import { useText } from './formats';
import { SectionCard } from './section-card';

interface StatisticsBadgeCollectionProps {
  readonly books: readonly BookStatistics[];
  readonly badgeTotal: number;
  readonly timezone: string;
}

/** So many books at a time. */
const portion = 3;

/** What a child may be proud of, book by book. */
export function StatisticsBadgeCollection({ books, badgeTotal, timezone }: StatisticsBadgeCollectionProps) {
  const { badges, statistics } = useText();
  const [shownBookCount, setShownBookCount] = useState(portion);
  const collected = books.filter(hasBadgeActivity).sort(badgeBookOrder);
  const hidden = Math.max(0, collected.length - shownBookCount);
  return (
    <SectionCard
      icon="badge"
      title={badges.bookBadges}
      trailing={
        <strong className={styles.total} data-testid="statistics-badge-collection-total">
          {badges.booksAndBadges({ books: collected.length, badges: badgeTotal })}
        </strong>
      }
      data-testid="statistics-module-badges"
    >
      <p className={styles.note}>{statistics.tapModuleNote}</p>
      {collected.slice(0, shownBookCount).map((book) => (
        <StatisticsBadgeBookRow key={book.bookKey} book={book} timezone={timezone} />
      ))}
      {collected.length > portion && (
        <div className={styles.more}>
          {hidden > 0 && (
            <Button
              kind="text"
              data-testid="statistics-badge-books-more"
              onClick={() => setShownBookCount(shownBookCount + portion)}
            >
              {badges.showMore({ count: hidden })}
            </Button>
          )}
          {shownBookCount > portion && (
            <Button kind="text" data-testid="statistics-badge-books-collapse" onClick={() => setShownBookCount(portion)}>
              {statistics.showLess}
            </Button>
          )}
        </div>
      )}
    </SectionCard>
  );
}
