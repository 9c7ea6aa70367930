import type { ReactNode } from 'react';
import styles from './account-section.module.css';

/** A part of the pages about the account, with its name above it. */
export function AccountSection({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section className={styles.section}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}
