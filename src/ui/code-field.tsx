import type { ComponentProps, CSSProperties } from 'react';
import { digitsOf } from '../base/digits';
import { Field, type FieldTexts } from './field';
import styles from './field.module.css';
import { useComposing } from './use-composing';

interface CodeFieldProps extends FieldTexts, Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  readonly length: number;
  readonly value: string;
  readonly onChange: (digits: string) => void;
}

/** A code from a text message: one real field, so that the phone can offer the code and paste works. */
export function CodeField({ label, hint, error, length, value, onChange, ...rest }: CodeFieldProps) {
  const input = useComposing({ value, onChange, tidy: (typed) => digitsOf(typed).slice(0, length) });
  return (
    <Field label={label} hint={hint} error={error}>
      {(control) => (
        <span className={styles.code} style={{ '--length': length } as CSSProperties}>
          <input inputMode="numeric" autoComplete="one-time-code" {...rest} {...control} {...input} />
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
