import { Icon } from '../ui/icon';
import styles from './finger-hint.module.css';

/**
 * Shows what to do to a child who can't read it: a finger moves along what can be tapped. It never stops, because it would
 * then point at an answer. What stands around it needs a position of its own.
 */
export function FingerHint({ way }: { readonly way: 'down' | 'across' }) {
  return (
    <span className={styles.way} aria-hidden>
      <span className={styles.finger} data-way={way}>
        <Icon name="finger" size={36} />
      </span>
    </span>
  );
}
