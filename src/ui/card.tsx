import type { ComponentProps } from 'react';
import styles from './card.module.css';
import { classes } from './classes';

export type CardTone = 'plain' | 'coral' | 'teal' | 'sun';

interface CardLook {
  readonly tone?: CardTone;
  /** `none` for pictures that reach the edge, and for rows that bring their own. */
  readonly padding?: 'none' | 'normal';
}

export function Card({ tone = 'plain', padding = 'normal', className, ...rest }: CardLook & ComponentProps<'div'>) {
  return <div {...rest} className={classes(styles.card, styles[tone], padding === 'normal' && styles.padded, className)} />;
}

/** A card that is one big button: a book, a game, a choice. */
export function PressCard({ tone = 'plain', padding = 'normal', className, ...rest }: CardLook & ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...rest}
      className={classes(styles.card, styles.press, styles[tone], padding === 'normal' && styles.padded, className)}
    />
  );
}
