import { useId, type ReactNode } from 'react';
import { classes } from './classes';
import styles from './field.module.css';
import { Icon } from './icon';

export interface FieldTexts {
  readonly label: string;
  /** What helps to fill it in; stays visible. */
  readonly hint?: ReactNode;
  /** What is wrong with it now; read aloud when it appears. */
  readonly error?: ReactNode;
}

interface FieldProps extends Omit<FieldTexts, 'label'> {
  readonly label: ReactNode;
  /** Gets what the control needs to be tied to its label and notes. */
  readonly children: (control: {
    readonly id: string;
    readonly 'aria-describedby': string;
    readonly 'aria-invalid': boolean;
  }) => ReactNode;
}

/** The label above a control and the notes below it. */
export function Field({ label, hint, error, children }: FieldProps) {
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      {children({ id, 'aria-describedby': `${id}-error ${id}-hint`, 'aria-invalid': Boolean(error) })}
      {/* Always there, because a live region that arrives together with its text stays silent. */}
      <div id={`${id}-error`} aria-live="polite" className={classes(styles.notes, styles.wrong)}>
        {error && <Icon name="info" size={16} />}
        {error && <span>{error}</span>}
      </div>
      {hint && !error && (
        <div id={`${id}-hint`} className={styles.notes}>
          <span>{hint}</span>
        </div>
      )}
    </div>
  );
}
