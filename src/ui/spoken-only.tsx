import type { ReactNode } from 'react';
import styles from './spoken-only.module.css';

/** Words for screen readers, where other users see a picture. */
export function SpokenOnly({ lang, children }: { readonly lang?: string; readonly children: ReactNode }) {
  return (
    <span className={styles.hidden} lang={lang}>
      {children}
    </span>
  );
}
