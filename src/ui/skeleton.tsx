import type { CSSProperties } from 'react';
import styles from './skeleton.module.css';

interface SkeletonProps {
  /** Any CSS length; the full width without one. */
  readonly width?: string;
  readonly height?: string;
  /** Lines of text, the last one shorter. */
  readonly lines?: number;
  readonly round?: boolean;
}

/** Stands where something will be, in its size. The page around it says once, in words, that it loads. */
export function Skeleton({ width = '100%', height = '1em', lines = 1, round = false }: SkeletonProps) {
  const style: CSSProperties = { width, height, borderRadius: round ? '50%' : undefined };
  return (
    <span className={styles.group} aria-hidden="true">
      {Array.from({ length: lines }, (_, line) => (
        <span key={line} className={styles.bone} style={lines > 1 && line === lines - 1 ? { ...style, width: '60%' } : style} />
      ))}
    </span>
  );
}
