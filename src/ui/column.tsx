import type { ReactNode } from 'react';
import { classes } from './classes';
import styles from './column.module.css';

interface ColumnProps {
  /** `narrow` for forms, `wide` for what stands side by side where there is room. */
  readonly width?: 'narrow' | 'normal' | 'wide' | undefined;
  readonly children: ReactNode;
}

/** What stands one below the other in a page. The frames of pages bring it; a part that scrolls by itself takes its own. */
export function Column({ width = 'normal', children }: ColumnProps) {
  return <div className={classes(styles.column, styles[width])}>{children}</div>;
}
