import type { ReactNode } from 'react';
import { classes } from './classes';
import styles from './column.module.css';

interface ColumnProps {
  /** `narrow` for forms, `wide` for what stands side by side where there is room. */
  readonly width?: 'narrow' | 'normal' | 'wide' | undefined;
  readonly children: ReactNode;
}

/** The column in which a page shows its content. The frames of pages have one; a part that scrolls by itself needs its own. */
export function Column({ width = 'normal', children }: ColumnProps) {
  return <div className={classes(styles.column, styles[width])}>{children}</div>;
}
