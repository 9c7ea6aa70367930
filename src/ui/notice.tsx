import type { ReactNode } from 'react';
import { Icon, type IconName } from './icon';
import styles from './notice.module.css';

interface NoticeProps {
  readonly icon?: IconName;
  readonly tone?: 'plain' | 'teal' | 'sun' | 'error';
  /** A button at its end. */
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

/** A quiet line that belongs to what stands around it. */
export function Notice({ icon = 'info', tone = 'plain', action, children }: NoticeProps) {
  return (
    <div className={styles.notice} data-tone={tone}>
      <Icon name={icon} size={20} />
      <span className={styles.text}>{children}</span>
      {action}
    </div>
  );
}
