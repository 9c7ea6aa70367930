import type { ReactNode, Ref } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { IconTile } from '../ui/icon-tile';
import { Skeleton } from '../ui/skeleton';
import styles from './destination-row.module.css';
import { destinationLook, groupDestinations, type LearningDestination } from './destinations';

const { useText } = textsOf('learning', 'practice');

interface DestinationRowProps {
  readonly ref?: Ref<HTMLButtonElement> | undefined;
  readonly destination: LearningDestination;
  readonly selected: boolean;
  /** Whether parts that are still missing, such as its exercise, may yet arrive. */
  readonly waiting: boolean;
  readonly onSelect: () => void;
  readonly 'data-testid': string;
}

export function DestinationRow({ destination, selected, waiting, onSelect, ...rest }: DestinationRowProps) {
  const text = useText();
  const look = destinationLook(destination, text);
  return (
    <button type="button" {...rest} className={styles.row} aria-current={selected ? 'page' : undefined} onClick={onSelect}>
      <IconTile icon={look.icon} tone={look.tone} />
      <span className={styles.texts}>
        <span className={styles.title}>{look.title}</span>
        <span className={styles.count}>{look.count ?? (waiting && <Skeleton width="60%" />)}</span>
        {look.progress && <span className={styles.count}>{look.progress}</span>}
      </span>
      {'done' in destination && destination.done && <Icon name="check" size={20} className={styles.done} />}
    </button>
  );
}

interface DestinationGroupsProps {
  readonly destinations: readonly LearningDestination[];
  /** The name of a group's heading, before its title. */
  readonly testId: string;
  readonly children: (destination: LearningDestination) => ReactNode;
}

export function DestinationGroups({ destinations, testId, children }: DestinationGroupsProps) {
  const text = useText();
  return groupDestinations(destinations, text).map((group) => (
    <section key={group.title} className={styles.group}>
      <h2 className={styles.heading} data-testid={`${testId}-${group.title}`}>
        {group.title}
      </h2>
      {group.destinations.map((destination) => children(destination))}
    </section>
  ));
}
