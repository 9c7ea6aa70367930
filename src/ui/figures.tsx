import type { CSSProperties, ReactNode } from 'react';
import styles from './figures.module.css';

/** Numbers that belong together, side by side as far as there is room. */
export function Figures({ children }: { readonly children: ReactNode }) {
  return <dl className={styles.figures}>{children}</dl>;
}

interface FigureProps {
  readonly label: string;
  readonly value: ReactNode;
  /** Stands small behind the value. */
  readonly unit?: string;
}

export function Figure({ label, value, unit }: FigureProps) {
  const signs = typeof value === 'string' || typeof value === 'number' ? String(value).length : 1;
  return (
    <div className={styles.figure}>
      <dt>{label}</dt>
      <dd>
        <strong>
          <span style={{ '--signs': signs } as CSSProperties}>{value}</span>
        </strong>{' '}
        {unit}
      </dd>
    </div>
  );
}
