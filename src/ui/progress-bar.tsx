import styles from './progress-bar.module.css';

interface ProgressBarProps {
  /** What has come so far, read aloud. */
  readonly label: string;
  readonly value: number;
  readonly max?: number;
  readonly 'data-testid'?: string;
}

export function ProgressBar({ label, value, max = 1, ...rest }: ProgressBarProps) {
  return <progress {...rest} aria-label={label} value={value} max={max} className={styles.bar} />;
}
