import type { ReactNode } from 'react';
import styles from './spoken-only.module.css';

/** Words for people who listen to the page, where others see a picture. */
export function SpokenOnly({ lang, children }: { readonly lang?: string; readonly children: ReactNode }) {
  return (
    <span className={styles.hidden} lang={lang}>
      {children}
    </span>
  );
}
