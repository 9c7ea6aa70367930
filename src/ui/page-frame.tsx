import type { ReactNode, Ref } from 'react';
import { useText } from '../l10n/use-text';
import { locationOf, type Location } from './addresses';
import { IconButton } from './button';
import styles from './page-frame.module.css';
import { usePages } from './pages';

interface PageFrameProps {
  readonly title: ReactNode;
  /** A line below the title. */
  readonly note?: ReactNode;
  /** Where the arrow leads when no page lies below; `null` for a page without an arrow. */
  readonly backTo?: Location | null;
  readonly backTestId?: string;
  readonly actions?: ReactNode;
  /** Stays above the content while it scrolls. */
  readonly pinned?: ReactNode;
  /** The page scrolls by itself in places of its own. */
  readonly fixed?: boolean;
  readonly scrollerRef?: Ref<HTMLDivElement>;
  readonly children: ReactNode;
}

/** A page that lies on another: an arrow back, a title, and content that scrolls below them. */
export function PageFrame({
  title,
  note,
  backTo = locationOf('bookshelf'),
  backTestId,
  actions,
  pinned,
  fixed,
  scrollerRef,
  children,
}: PageFrameProps) {
  const text = useText();
  const pages = usePages();
  return (
    <div className={styles.page}>
      <header className={styles.bar}>
        {backTo !== null && (
          <IconButton icon="back" label={text.shell.back} data-testid={backTestId} onClick={() => void pages.back(backTo)} />
        )}
        <div className={styles.titles}>
          <h1 className={styles.title}>{title}</h1>
          {note && <p className={styles.note}>{note}</p>}
        </div>
        {actions}
      </header>
      {pinned}
      <main ref={scrollerRef} className={fixed ? styles.fixed : styles.scroller}>
        {children}
      </main>
    </div>
  );
}
