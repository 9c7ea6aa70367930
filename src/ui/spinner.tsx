import { useText } from '../l10n/use-text';
import { classes } from './classes';
import styles from './spinner.module.css';

interface SpinnerProps {
  /** In pixels at the normal text size. */
  readonly size?: number;
  readonly className?: string;
}

/** A small ring for places that already say what is going on. */
export function Spinner({ size = 24, className }: SpinnerProps) {
  const side = `${size / 16}rem`;
  return <span className={classes(styles.ring, className)} style={{ width: side, height: side }} aria-hidden="true" />;
}

/** The middle of a page that isn't there yet. Stays blank at first, because most waits are over by then. */
export function LoadingView({ label }: { readonly label?: string }) {
  const text = useText();
  return (
    <output className={styles.page} data-waiting>
      <Spinner size={40} />
      <span className={styles.label}>{label ?? text.shell.loading}</span>
    </output>
  );
}
