import { useText } from '../l10n/use-text';
import { Skeleton } from '../ui/skeleton';
import { SpokenOnly } from '../ui/spoken-only';
import styles from './bookshelf-skeleton.module.css';

/** The places of the first books. Most shelves are there before these can be seen. */
export function BookshelfSkeleton() {
  const text = useText();
  return (
    <output className={styles.shelf} data-waiting>
      <SpokenOnly>{text.shell.loading}</SpokenOnly>
      <Skeleton height="3.25rem" />
      <Skeleton width="60%" height="1.5rem" />
      <Skeleton height="4rem" />
      <span className={styles.books}>
        {Array.from({ length: 8 }, (_, index) => (
          <Skeleton key={index} height="350px" />
        ))}
      </span>
    </output>
  );
}
