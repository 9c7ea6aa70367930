import type { ReactNode } from 'react';
import { Icon, type IconName } from '../ui/icon';
import styles from './titled-block.module.css';

interface IconTitledBlockProps {
  readonly icon: IconName;
  readonly title: string;
  readonly children: ReactNode;
}

/** A part of a card with a small name over it. */
export function IconTitledBlock({ icon, title, children }: IconTitledBlockProps) {
  return (
    <section className={styles.block}>
      <h3 className={styles.title}>
        <Icon name={icon} size={18} />
        {title}
      </h3>
      {children}
    </section>
  );
}
