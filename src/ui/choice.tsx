import { useId, type ComponentProps, type ReactNode } from 'react';
import styles from './choice.module.css';
import { classes } from './classes';
import { Icon } from './icon';

interface Option<T extends string> {
  readonly value: T;
  readonly label: string;
  /** How many things it leads to. */
  readonly count?: number;
}

interface SegmentedChoiceProps<T extends string> {
  /** What is chosen here, read aloud. */
  readonly label: string;
  readonly options: readonly Option<T>[];
  readonly value: T;
  readonly onChange: (value: T) => void;
  readonly 'data-testid'?: string;
}

/** One of two to four things, side by side. */
export function SegmentedChoice<T extends string>({ label, options, value, onChange, ...rest }: SegmentedChoiceProps<T>) {
  const name = useId();
  // Where four have no room in one line, they stand in pairs.
  const groups = options.length === 4 ? [options.slice(0, 2), options.slice(2)] : [options];
  return (
    <fieldset {...rest} aria-label={label} className={styles.segments}>
      {groups.map((group) => (
        <span key={group[0]?.value} className={styles.group}>
          {group.map((option) => (
            <label key={option.value}>
              <input type="radio" name={name} checked={option.value === value} onChange={() => onChange(option.value)} />
              <span>{option.label}</span>
              {option.count !== undefined && <span className={styles.count}> {option.count}</span>}
            </label>
          ))}
        </span>
      ))}
    </fieldset>
  );
}

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'checked' | 'onChange' | 'type'> {
  readonly label: ReactNode;
  readonly checked: boolean;
  readonly onChange: (checked: boolean) => void;
}

/** A tick that only counts when a button sends it. */
export function Checkbox({ label, checked, onChange, className, ...rest }: CheckboxProps) {
  return (
    <label className={classes(styles.checkRow, className)}>
      <span className={styles.box}>
        <input {...rest} type="checkbox" checked={checked} onChange={(event) => onChange(event.target.checked)} />
        <Icon name="check" size={18} />
      </span>
      <span className={styles.label}>{label}</span>
    </label>
  );
}
