import type { ComponentProps } from 'react';
import { classes } from './classes';
import styles from './letter-tile.module.css';

interface LetterTileProps extends ComponentProps<'button'> {
  /** `used` leaves its place in the bank; `wrong` is the one that doesn't belong where it was put. */
  readonly state?: 'free' | 'used' | 'wrong';
}

/**
 * A letter or a sound to build words from. It can be pressed as long as it is free and has an `onClick`. A used one keeps
 * the focus: a user who presses tiles by keyboard goes on from there.
 */
export function LetterTile({ state = 'free', className, onClick, children, ...rest }: LetterTileProps) {
  const used = state === 'used';
  return (
    <button
      type="button"
      disabled={!used && !onClick}
      aria-disabled={used || undefined}
      {...rest}
      onClick={used ? undefined : onClick}
      className={classes(styles.tile, className)}
      data-state={state}
    >
      <span lang="en">{children}</span>
    </button>
  );
}
