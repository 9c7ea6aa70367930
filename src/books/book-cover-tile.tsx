import { memo } from 'react';
import type { Texts } from '../l10n/texts';
import { BadgeCountChip } from '../ui/badge';
import { PressCard } from '../ui/card';
import { Picture } from '../ui/picture';
import styles from './book-cover-tile.module.css';
import type { CatalogBook } from './catalog';

interface BookCoverTileProps {
  readonly book: CatalogBook;
  /** Null until it has been loaded. */
  readonly badgeCount: number | null;
  readonly signedIn: boolean;
  readonly text: Texts;
  readonly onPress: (book: CatalogBook) => void;
  readonly onOpen: (book: CatalogBook) => void;
}

/** A book on the shelf: one big button. There may be a thousand, so it draws again only when its book changes. */
export const BookCoverTile = memo(function BookCoverTile({
  book,
  badgeCount,
  signedIn,
  text,
  onPress,
  onOpen,
}: BookCoverTileProps) {
  const { bookKey, title, description, contentLocale, contentAvailable, pageCount, coverUrl } = book;
  const about = contentAvailable ? description?.trim() : text.bookshelf.explanationLanguageUnavailable;
  const pages = text.bookshelf.pageCount({ count: pageCount });
  return (
    <PressCard
      padding="none"
      className={styles.tile}
      aria-label={text.bookshelf.studyBookSpoken({ title, details: badgeDetails(badgeCount, signedIn, text) })}
      aria-description={[about, pages].filter(Boolean).join(' ')}
      onPointerDown={() => onPress(book)}
      onClick={() => onOpen(book)}
    >
      <Picture address={coverUrl} icon="book" className={styles.cover} />
      <span className={styles.words}>
        <span className={styles.title} lang="en" data-testid={`book-title-${bookKey}`}>
          {title}
        </span>
        <span
          className={styles.description}
          lang={contentAvailable ? contentLocale : undefined}
          data-testid={`book-description-${bookKey}`}
        >
          {about}
        </span>
        <span className={styles.metadata} data-testid={`book-metadata-${bookKey}`}>
          <span className={styles.pages}>{pages}</span>
          <BookBadges count={badgeCount} signedIn={signedIn} text={text} />
        </span>
        <span className={styles.open}>{text.bookshelf.study}</span>
      </span>
    </PressCard>
  );
});

interface BookBadgesProps {
  readonly count: number | null;
  readonly signedIn: boolean;
  readonly text: Texts;
}

/** What the child has earned in a book, or how to begin. */
export function BookBadges({ count, signedIn, text }: BookBadgesProps) {
  if (!signedIn) return <span className={styles.signIn}>{text.bookshelf.signInToUnlock}</span>;
  return count === null ? null : <BadgeCountChip count={count} />;
}

/** The same for screen readers. */
export function badgeDetails(count: number | null, signedIn: boolean, text: Texts): string {
  if (!signedIn) return text.bookshelf.signInToUnlock;
  return count === null ? '' : text.bookshelf.badgeCount({ count });
}
