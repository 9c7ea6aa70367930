import { textsOf } from '../l10n/use-text';
import { Chip } from '../ui/chip';
import styles from './display-controls.module.css';
import { FollowAlongControls, FollowAlongStatusLine, type FollowAlongControlsProps } from './follow-along-controls';
import type { ReaderDisplay } from './sentence-row';

const { useText } = textsOf('reader');

interface ReaderDisplayControlsProps extends FollowAlongControlsProps {
  readonly display: ReaderDisplay;
  /** False for a book that explains itself in English: there is nothing to translate. */
  readonly hasTranslation: boolean;
  readonly onDisplay: (display: ReaderDisplay) => void;
}

export function ReaderDisplayControls({ display, hasTranslation, onDisplay, ...followAlong }: ReaderDisplayControlsProps) {
  const text = useText();
  const toggles = [
    { part: 'english', testId: 'reader-english-visibility-toggle', label: text.reader.showEnglish },
    { part: 'translation', testId: 'reader-chinese-visibility-toggle', label: text.reader.showTranslation },
    { part: 'hints', testId: 'reader-hints-visibility-toggle', label: text.reader.showHints },
  ] as const;
  return (
    <div className={styles.panel} data-testid="reader-display-controls">
      <div className={styles.row} data-testid="reader-display-actions-scroll">
        <fieldset className={styles.toggles} aria-label={text.reader.showContent}>
          {toggles
            .filter(({ part }) => part !== 'translation' || hasTranslation)
            .map(({ part, testId, label }) => (
              <Chip
                key={part}
                className={styles.toggle}
                selected={display[part]}
                data-testid={testId}
                onClick={() => onDisplay({ ...display, [part]: !display[part] })}
              >
                {label}
              </Chip>
            ))}
        </fieldset>
        <FollowAlongControls {...followAlong} />
      </div>
      <div className={styles.status}>
        <FollowAlongStatusLine {...followAlong} />
      </div>
    </div>
  );
}
