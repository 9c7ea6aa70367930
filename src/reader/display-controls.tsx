import { textsOf } from '../l10n/use-text';
import { Chip } from '../ui/chip';
import { Icon } from '../ui/icon';
import styles from './display-controls.module.css';
import type { ReaderDisplay } from './sentence-row';

const { useText } = textsOf('reader', 'learning');

export interface ReaderDisplayControlsProps {
  readonly display: ReaderDisplay;
  /** False for a book that explains itself in English: there is nothing to translate. */
  readonly hasTranslation: boolean;
  readonly onDisplay: (display: ReaderDisplay) => void;
}

/** Chooses which texts of the story are shown. */
export function ReaderDisplayControls({ display, hasTranslation, onDisplay }: ReaderDisplayControlsProps) {
  const text = useText();
  const toggles = [
    { part: 'english', testId: 'reader-english-visibility-toggle', label: text.reader.showEnglish },
    { part: 'translation', testId: 'reader-chinese-visibility-toggle', label: text.reader.showTranslation },
    { part: 'hints', testId: 'reader-hints-visibility-toggle', label: text.reader.showHints },
  ] as const;
  return (
    <fieldset className={styles.toggles} aria-label={text.reader.showContent}>
      <span className={styles.label} aria-hidden="true">
        <Icon name="eye" size={18} />
        {text.reader.showContent}
      </span>
      {toggles
        .filter(({ part }) => part !== 'translation' || hasTranslation)
        .map(({ part, testId, label }) => (
          <Chip
            key={part}
            className={styles.toggle}
            selected={display[part]}
            title={text.hub[display[part] ? 'hidePart' : 'showPart']({ part: label })}
            data-testid={testId}
            onClick={() => onDisplay({ ...display, [part]: !display[part] })}
          >
            {label}
          </Chip>
        ))}
    </fieldset>
  );
}
