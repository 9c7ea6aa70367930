import { useText } from '../l10n/use-text';
import styles from './busy-line.module.css';
import { classes } from './classes';

interface BusyLineProps {
  readonly busy: boolean;
  /** At the upper edge of the page; else below the header in which it stands. */
  readonly top?: boolean;
}

/** Says that something is on its way while what is there can still be read. */
export function BusyLine({ busy, top = false }: BusyLineProps) {
  const { shell } = useText();
  return busy && <progress aria-label={shell.loading} className={classes(styles.line, top && styles.top)} />;
}
