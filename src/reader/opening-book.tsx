import { useText } from '../l10n/use-text';
import { Picture } from '../ui/picture';
import { LoadingView } from '../ui/spinner';
import { SpokenOnly } from '../ui/spoken-only';
import styles from './opening-book.module.css';

/** While the pages are on their way, the cover that was tapped leads into the book. */
export function OpeningBook({ cover }: { readonly cover: string | null }) {
  const text = useText();
  if (!cover) return <LoadingView />;
  return (
    <output className={styles.opening} data-waiting>
      <Picture address={cover} icon="book" className={styles.cover} />
      <SpokenOnly>{text.shell.loading}</SpokenOnly>
    </output>
  );
}
