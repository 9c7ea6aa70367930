import { useEffect, useRef, type ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { BottomSheet } from '../ui/bottom-sheet';
import { Icon } from '../ui/icon';
import { IconTile } from '../ui/icon-tile';
import { DestinationList, type DestinationChoice } from './destination-list';
import { destinationLook, type LearningDestination } from './destinations';
import styles from './section-picker.module.css';

const { useText } = textsOf('learning', 'practice');

interface LearningSectionTabsCompactProps {
  readonly selected: LearningDestination;
  readonly bookTitle: ReactNode;
  readonly onOpen: () => void;
}

/** Where the child is in the book, in the bar of the page: one touch shows where else to go. */
export function LearningSectionTabsCompact({ selected, bookTitle, onOpen }: LearningSectionTabsCompactProps) {
  const text = useText();
  const look = destinationLook(selected, text);
  const summary = [look.count, look.progress].filter(Boolean).join('. ');
  return (
    <button
      type="button"
      className={styles.selector}
      data-testid="learning-section-mobile-selector"
      aria-haspopup="dialog"
      aria-label={text.hub.chooseSectionSpoken({ group: look.group, section: look.title, summary })}
      onClick={onOpen}
    >
      <IconTile icon={look.icon} tone={look.tone} />
      <span className={styles.texts}>
        <span className={styles.current} data-testid="learning-section-mobile-current-item">
          {look.title}
        </span>
        <span className={styles.book}>{bookTitle}</span>
      </span>
      <Icon name="chevron-down" size={24} className={styles.more} />
    </button>
  );
}

interface LearningSectionPickerSheetProps extends DestinationChoice {
  readonly open: boolean;
  readonly onClose: () => void;
}

export function LearningSectionPickerSheet({ open, onClose, ...choice }: LearningSectionPickerSheetProps) {
  const text = useText();
  return (
    <BottomSheet open={open} onClose={onClose} title={text.hub.chooseSection} data-testid="learning-section-picker">
      <Choice {...choice} />
    </BottomSheet>
  );
}

function Choice(choice: DestinationChoice) {
  const current = useRef<HTMLButtonElement>(null);
  // The sheet opens after its content has come.
  useEffect(() => {
    const frame = requestAnimationFrame(() => current.current?.scrollIntoView({ block: 'center' }));
    return () => cancelAnimationFrame(frame);
  }, []);
  return (
    <DestinationList
      {...choice}
      current={current}
      groupTestId="learning-section-picker-group"
      testIdOf={(destination) => `learning-section-picker-item-${choice.destinations.indexOf(destination)}`}
    />
  );
}
