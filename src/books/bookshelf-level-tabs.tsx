import { useEffect, useRef, type RefObject } from 'react';
import { useText } from '../l10n/use-text';
import { SegmentedChoice } from '../ui/choice';
import { classes } from '../ui/classes';
import styles from './bookshelf-level-tabs.module.css';
import { useLevelInView } from './level-in-view';
import { fennostradaLevels, levelShortNames, type FennostradaLevel } from './reading-level';

interface BookshelfLevelTabsProps {
  readonly scroller: RefObject<HTMLElement | null>;
  readonly counts: Readonly<Record<FennostradaLevel, number>>;
  /** From the address. Without one the list stands at its top, where the recent books are. */
  readonly openAt: FennostradaLevel | undefined;
}

/** Stays in sight above the books. It alone draws again while the list moves. */
export function BookshelfLevelTabs({ scroller, counts, openAt }: BookshelfLevelTabsProps) {
  const text = useText();
  const defaultBookshelfLevel = fennostradaLevels.find((level) => counts[level] > 0) ?? 'beginner';
  const { tabs, selected, raised, selectBookshelfLevel } = useLevelInView(scroller, defaultBookshelfLevel);
  const opened = useRef<FennostradaLevel>(undefined);
  useEffect(() => {
    // Not again when the child comes back from a book: the list stands where it was left.
    if (openAt && openAt !== opened.current) selectBookshelfLevel(openAt, true);
    opened.current = openAt;
  }, [openAt, selectBookshelfLevel]);
  return (
    <div ref={tabs} className={classes(styles.bar, raised && styles.raised)} data-testid="bookshelf-level-navigation-container">
      <SegmentedChoice
        data-testid="bookshelf-level-navigation"
        label={text.shell.bookshelf}
        options={fennostradaLevels.map((level) => ({ value: level, label: levelShortNames[level], count: counts[level] }))}
        value={selected}
        onChange={(level) => selectBookshelfLevel(level)}
      />
    </div>
  );
}
