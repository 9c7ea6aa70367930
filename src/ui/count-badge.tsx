import styles from './count-badge.module.css';

/** How many new things wait here. The caller must also say this in words. */
export function CountBadge({ count }: { readonly count: number }) {
  return count < 1 ? null : <span className={styles.count}>{count > 99 ? '99+' : count}</span>;
}
