import { Icon } from '../ui/icon';
import styles from './finger-hint.module.css';

/** Shows what to do to a child who can't read it: a finger taps at the lower edge of what stands around it. */
export function FingerHint() {
  return (
    <span className={styles.finger} aria-hidden>
      <Icon name="finger" size={36} selected />
    </span>
  );
}
