import { textsOf } from '../l10n/use-text';
import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import styles from './learning-item-text.module.css';

const { useText } = textsOf('learning');

interface LearningItemTextProps {
  /** Names what is hidden: the word, its meaning. */
  readonly noun: string;
  /** For a small card: the name of what is hidden is only read aloud. */
  readonly small?: boolean;
  readonly onReveal: () => void;
  readonly 'data-testid': string;
}

/** Covers an answer until the child taps to see it. */
export function LearningItemText({ noun, small = false, onReveal, ...rest }: LearningItemTextProps) {
  const text = useText();
  return (
    <button
      type="button"
      {...rest}
      className={classes(styles.hidden, small && styles.small)}
      aria-label={text.hub.partHiddenSpoken({ part: noun })}
      onClick={onReveal}
    >
      <Icon name="eye" size={24} />
      {!small && <span>{text.hub.partHidden({ part: noun })}</span>}
      <span className={styles.show}>{text.hub.showAnswer}</span>
    </button>
  );
}
