import type { ReactNode } from 'react';
import { Icon } from '../ui/icon';
import styles from './tappable-item-line.module.css';

interface TappableItemLineProps {
  readonly onTap: (() => void) | undefined;
  readonly children: ReactNode;
  readonly 'data-testid': string;
}

/** A word or phrase. With `onTap` it leads to more about itself. */
export function TappableItemLine({ onTap, children, ...rest }: TappableItemLineProps) {
  if (!onTap) return <span {...rest}>{children}</span>;
  return (
    <button type="button" {...rest} className={styles.line} onClick={onTap}>
      <span>{children}</span>
      <Icon name="info" size={20} className={styles.icon} />
    </button>
  );
}
