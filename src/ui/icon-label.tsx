import type { ReactNode } from 'react';
import { Icon, type IconName } from './icon';
import styles from './icon-label.module.css';

interface IconLabelProps {
  readonly icon: IconName;
  /** `h2` where it names a card, `h3` or `h4` for a part of it. */
  readonly as?: 'h2' | 'h3' | 'h4';
  readonly children: ReactNode;
}

/** The name of a card or of a part of it, behind the picture of what it holds. */
export function IconLabel({ icon, as: Heading = 'h3', children }: IconLabelProps) {
  return (
    <Heading className={styles.label}>
      <Icon name={icon} size={20} />
      {children}
    </Heading>
  );
}
