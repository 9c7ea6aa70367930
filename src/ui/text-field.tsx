import type { ComponentProps, ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { IconButton } from './button';
import { Field, type FieldTexts } from './field';
import styles from './field.module.css';
import { Icon } from './icon';
import { useComposing } from './use-composing';

interface TextFieldProps extends FieldTexts, Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'prefix'> {
  readonly value: string;
  readonly onChange: (value: string) => void;
  /** What the field keeps of what is typed, such as only its digits. */
  readonly tidy?: (typed: string) => string;
  /** Stands before the text: "+86". */
  readonly prefix?: ReactNode;
  /** Stands after it: a button that sends a code or shows a password. */
  readonly suffix?: ReactNode;
}

export function TextField({ label, hint, error, value, onChange, tidy, prefix, suffix, ...rest }: TextFieldProps) {
  const input = useComposing({ value, onChange, tidy });
  return (
    <Field label={label} hint={hint} error={error}>
      {(control) => (
        <span className={styles.box}>
          {prefix && <span className={styles.prefix}>{prefix}</span>}
          <input {...rest} {...control} {...input} className={styles.input} />
          {suffix}
        </span>
      )}
    </Field>
  );
}

interface SearchFieldBarProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  /** Read aloud, and shown while the field is empty. */
  readonly label: string;
  readonly value: string;
  /** `unfinished` while an input method puts signs together: 月 begins as "yue", which the user isn't looking for. */
  readonly onChange: (value: string, unfinished: boolean) => void;
}

export function SearchFieldBar({ label, value, onChange, ...rest }: SearchFieldBarProps) {
  const text = useText();
  const input = useComposing({ value, onChange });
  return (
    <search className={styles.box} data-round>
      <Icon name="search" size={22} className={styles.searchIcon} />
      <input
        type="search"
        enterKeyHint="search"
        autoComplete="off"
        autoCapitalize="off"
        aria-label={label}
        placeholder={label}
        {...rest}
        {...input}
        className={styles.input}
      />
      {value && (
        <IconButton
          icon="close"
          label={text.shell.clearSearch}
          onClick={(event) => {
            event.currentTarget.parentElement?.querySelector('input')?.focus();
            onChange('', false);
          }}
        />
      )}
    </search>
  );
}
