import type { ComponentProps, CSSProperties } from 'react';
import { Field, type FieldTexts } from './field';
import styles from './field.module.css';

interface CodeFieldProps extends FieldTexts, Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  readonly length: number;
  readonly value: string;
  readonly onChange: (digits: string) => void;
}

/** A code from a text message: one real field, so that the phone can offer the code and paste works. */
export function CodeField({ label, hint, error, length, value, onChange, ...rest }: CodeFieldProps) {
  return (
    <Field label={label} hint={hint} error={error}>
      {(control) => (
        <span className={styles.code} style={{ '--length': length } as CSSProperties}>
          <input
            inputMode="numeric"
            autoComplete="one-time-code"
            {...rest}
            {...control}
            value={value}
            onChange={(event) => onChange(event.target.value.replace(/\D/g, '').slice(0, length))}
          />
          <span className={styles.cells} aria-hidden="true">
            {Array.from({ length }, (_, index) => (
              <span key={index} data-next={index === Math.min(value.length, length - 1) || undefined}>
                {value[index]}
              </span>
            ))}
          </span>
        </span>
      )}
    </Field>
  );
}
