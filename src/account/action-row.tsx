import type { ComponentProps, ReactNode } from 'react';
import { ListRow } from '../ui/list-row';
import styles from './action-row.module.css';

type ActionRowProps = ComponentProps<typeof ListRow> & { readonly children: ReactNode };

/** A row with buttons below its words. */
export function ActionRow({ children, 'data-testid': testId, ...row }: ActionRowProps) {
  return (
    <div data-testid={testId}>
      <ListRow {...row} />
      {children && <div className={styles.actions}>{children}</div>}
    </div>
  );
}
