import type { ComponentProps } from 'react';
import styles from './chip.module.css';
import { classes } from './classes';
import { Icon } from './icon';

interface ChipProps extends ComponentProps<'button'> {
  readonly selected: boolean;
}

/** A filter or choice that is on or off by itself. For one of several, take `SegmentedChoice`. */
export function Chip({ selected, className, children, ...rest }: ChipProps) {
  return (
    <button type="button" aria-pressed={selected} {...rest} className={classes(styles.chip, className)}>
      <span>{children}</span>
      {selected && <Icon name="check" size={14} className={styles.tick} />}
    </button>
  );
}
