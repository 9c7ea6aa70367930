import { startTransition, useEffect, useRef, useState, type ReactNode, type RefObject } from 'react';
import styles from './book-block.module.css';
import type { CatalogBook } from './catalog';

interface BookBlockProps {
  readonly books: readonly CatalogBook[];
  /** What scrolls them. */
  readonly scroller: RefObject<HTMLElement | null>;
  /** Drawn at once, because somebody is likely to see it first. */
  readonly first: boolean;
  readonly children: (book: CatalogBook) => ReactNode;
}

/** Makes whole rows in one, two, three and four columns. */
export const booksOfBlock = 12;

/** Some rows of books. Their place is always there; the books themselves only while they are near the screen. */
export function BookBlock({ books, scroller, first, children }: BookBlockProps) {
  const block = useRef<HTMLDivElement>(null);
  const [near, setNear] = useState(first);
  useEffect(() => {
    if (!block.current) return undefined;
    const observer = new IntersectionObserver(
      (entries) => startTransition(() => setNear(entries.at(-1)?.isIntersecting ?? false)),
      { root: scroller.current, rootMargin: '250% 0%' },
    );
    observer.observe(block.current);
    return () => observer.disconnect();
  }, [scroller]);
  return (
    <div ref={block} className={books.length === booksOfBlock ? styles.wholeBlock : styles.block}>
      {near && books.map(children)}
      {!near && books.length < booksOfBlock && books.map(({ bookKey }) => <span key={bookKey} />)}
    </div>
  );
}
