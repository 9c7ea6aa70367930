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
  // A short unit stays beside its value; a longer one may go below.
  const short = unit !== undefined && unit.length <= 3;
  const signs = typeof value === 'string' || typeof value === 'number' ? String(value).length : 1;
  const room = { '--signs': short ? signs + 1 + unit.length / 2 : signs } as CSSProperties;
  return (
    <div className={styles.figure}>
      <dt>{label}</dt>
      <dd data-short={short || undefined}>
        <strong>
          <span style={room}>{value}</span>
        </strong>{' '}
        {unit}
      </dd>
    </div>
  );
}
