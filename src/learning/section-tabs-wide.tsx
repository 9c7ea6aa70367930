import { useEffect, useRef } from 'react';
import { textsOf } from '../l10n/use-text';
import { Card } from '../ui/card';
import { DestinationList, type DestinationChoice } from './destination-list';
import styles from './section-tabs-wide.module.css';

const { useText } = textsOf('learning');

/** All that can be done with the book, beside what is being done. */
export function LearningSectionTabsWide(choice: DestinationChoice) {
  const { selected } = choice;
  const text = useText();
  const current = useRef<HTMLButtonElement>(null);
  const known = selected.kind !== 'exercise' || selected.answeredCount !== null;
  // An address may lead to what lies far down the list, which grows when all of it is known.
  useEffect(() => {
    void current.current?.scrollIntoView({ block: 'nearest' });
  }, [selected.id, known]);
  return (
    <Card padding="none" className={styles.card}>
      <nav aria-label={text.hub.chooseSection} className={styles.list} data-testid="learning-section-desktop-navigation">
        <DestinationList
          {...choice}
          current={current}
          groupTestId="learning-section-navigation-group"
          testIdOf={({ id }) => `learning-section-navigation-${id}`}
        />
      </nav>
    </Card>
  );
}
