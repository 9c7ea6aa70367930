import type { ComponentProps } from 'react';
import { Field, type FieldTexts } from './field';
import styles from './field.module.css';
import { Icon } from './icon';
import { SpokenOnly } from './spoken-only';

interface SelectFieldProps<T extends string> extends FieldTexts, Omit<ComponentProps<'select'>, 'value' | 'onChange'> {
  readonly options: readonly { readonly value: T; readonly label: string }[];
  readonly value: T;
  readonly onChange: (value: T) => void;
  /** Stands in one line with the thing that it is about. Its label is only read aloud. */
  readonly quiet?: boolean;
}

/** One of many, or of things with long names. For two to four short ones, take `SegmentedChoice`. */
export function SelectField<T extends string>({
  label,
  hint,
  error,
  options,
  value,
  onChange,
  quiet = false,
  ...rest
}: SelectFieldProps<T>) {
  return (
    <Field label={quiet ? <SpokenOnly>{label}</SpokenOnly> : label} hint={hint} error={error}>
      {(control) => (
        <span className={styles.box} data-quiet={quiet || undefined}>
          <select
            {...rest}
            {...control}
            className={styles.input}
            value={value}
            onChange={(event) => {
              const chosen = options.find((option) => option.value === event.target.value);
              if (chosen) onChange(chosen.value);
            }}
          >
            {options.map((option) => (
              <option key={option.value} value={option.value}>
                {option.label}
              </option>
            ))}
          </select>
          <Icon name="chevron-down" size={20} className={styles.arrow} />
        </span>
      )}
    </Field>
  );
}
