import type { ReactNode } from 'react';
import { classes } from './classes';
import { Icon, type IconName } from './icon';
import styles from './pill.module.css';

interface PillProps {
  readonly icon?: IconName;
  readonly tone?: 'plain' | 'coral' | 'teal' | 'sun' | 'error';
  readonly className?: string;
  readonly children: ReactNode;
}

/** A small label that can't be pressed: a level, a state, a kind of word. */
export function Pill({ icon, tone = 'plain', className, children }: PillProps) {
  return (
    <span className={classes(styles.pill, className)} data-tone={tone}>
      {icon && <Icon name={icon} size={16} selected />}
      <span>{children}</span>
    </span>
  );
}
