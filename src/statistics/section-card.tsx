import type { ReactNode } from 'react';
import { Card } from '../ui/card';
import type { IconName } from '../ui/icon';
import { IconLabel } from '../ui/icon-label';
import styles from './section-card.module.css';

interface SectionCardProps {
  readonly icon: IconName;
  readonly title: string;
  /** Stands beside the title, or below it where there is no room. */
  readonly trailing?: ReactNode;
  readonly children: ReactNode;
  readonly 'data-testid'?: string;
}

/** One answer to a parent's question. */
export function SectionCard({ icon, title, trailing, children, ...rest }: SectionCardProps) {
  return (
    <Card {...rest} className={styles.card}>
      <div className={styles.header}>
        <IconLabel icon={icon} as="h2">
          {title}
        </IconLabel>
        {trailing}
      </div>
      {children}
    </Card>
  );
}
