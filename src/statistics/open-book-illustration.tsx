import styles from './open-book-illustration.module.css';

/** An open book that sparkles, beside the name of the first card. */
export function OpenBookIllustrationPainter() {
  return (
    <svg viewBox="0 0 100 100" aria-hidden="true" className={styles.book}>
      <path d="M12 25Q32 22 50 34V85Q30 74 12 77z" className={styles.page} />
      <path d="M88 25Q68 22 50 34V85Q70 74 88 77z" className={styles.page} />
      <path d="M50 34V85M24 39l15 4M24 51l15 4M24 63l15 4M61 43l15-4M61 55l15-4M61 67l15-4" className={styles.lines} />
      <path d="M79 14l2-7M91 23l6-3" className={styles.sparkle} />
    </svg>
  );
}
