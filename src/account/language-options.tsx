import { Icon } from '../ui/icon';
import { ListCard } from '../ui/list-row';
import styles from './language-options.module.css';

interface LanguageOption {
  readonly code: string;
  readonly label: string;
  readonly disabled?: boolean;
}

interface LanguageOptionsProps {
  /** Comes before the code in the name of each option. */
  readonly name: string;
  readonly options: readonly LanguageOption[];
  readonly current: string | null;
  readonly busy: boolean;
  readonly onChoose: (code: string) => void;
}

/** A tap takes effect at once. */
export function LanguageOptions({ name, options, current, busy, onChoose }: LanguageOptionsProps) {
  return (
    <ListCard>
      {options.map(({ code, label, disabled = false }) => (
        <button
          key={code}
          type="button"
          className={styles.option}
          aria-pressed={code === current}
          disabled={busy || disabled}
          data-testid={`${name}-${code}`}
          onClick={() => onChoose(code)}
        >
          {label}
          {code === current && <Icon name="check" />}
        </button>
      ))}
    </ListCard>
  );
}
