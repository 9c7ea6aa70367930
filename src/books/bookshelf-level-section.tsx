import { useId, type ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { LongList } from '../ui/long-list';
import { useWideLayout } from '../ui/screen';
import { EmptyStateView } from '../ui/state-views';
import styles from './bookshelf-level-section.module.css';
import type { CatalogBook } from './catalog';
import { codeOfLevel, type FennostradaLevel } from './reading-level';

interface BookshelfLevelSectionProps {
  readonly level: FennostradaLevel;
  readonly books: readonly CatalogBook[];
  readonly children: (book: CatalogBook) => ReactNode;
}

/** One level: for whom it is, and its books. */
export function BookshelfLevelSection({ level, books, children }: BookshelfLevelSectionProps) {
  const text = useText();
  const wide = useWideLayout();
  const titleId = useId();
  const { sectionTitle, summary, description } = text.readingLevels[level];
  return (
    <section
      className={styles.section}
      data-level={level}
      data-testid={`fennostrada-bookshelf-${codeOfLevel(level)}`}
      aria-labelledby={titleId}
    >
      <header className={styles.header} data-testid={`bookshelf-level-${codeOfLevel(level)}`}>
        <div className={styles.heading}>
          <h2 id={titleId}>{sectionTitle}</h2>
          <span>{text.bookshelf.bookCount({ count: books.length })}</span>
        </div>
        <details className={styles.about} open={wide}>
          <summary>
            <Icon name="sparkle" size={22} />
            <span>{summary}</span>
            <Icon name="chevron-down" size={20} />
          </summary>
          <p>{description}</p>
        </details>
      </header>
      <LongList items={books} className={styles.books} keyOf={keyOfBook} draw={children} />
      {books.length === 0 && (
        <EmptyStateView
          icon="bookshelf"
          title={text.bookshelf.levelOnTheWay({ level: sectionTitle })}
          message={text.bookshelf.newBooksNote}
        />
      )}
    </section>
  );
}

const keyOfBook = ({ bookKey }: CatalogBook) => bookKey;
