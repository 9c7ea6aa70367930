import { isCounted } from '../practice/counted-modules';
import {
  type AudioTap,
  audioTapsOf,
  type ExerciseAttempt,
  exerciseAttemptsOf,
  type FollowAlongRound,
  followAlongRoundsOf,
  happenedAt,
  readingBoundariesOf,
  type ReadingBoundary,
  type WordChange,
  wordChangesOf,
  type WordLookUp,
  wordLookUpsOf,
} from '../server/learning-records';
import type { User } from '../server/sessions';
import type { Day } from './calendar';

/** One thing that a child did. */
export type LearningRecord =
  | Recorded<'attempt', ExerciseAttempt>
  | Recorded<'sound', AudioTap>
  | Recorded<'word', WordChange>
  | Recorded<'look-up', WordLookUp>
  | Recorded<'round', FollowAlongRound>
  | Recorded<'reading', ReadingBoundary>;

interface Recorded<Kind, Event> {
  readonly kind: Kind;
  readonly event: Event;
  readonly bookKey: string | null;
  readonly at: number;
  readonly day: Day;
  /** When the service heard of it. */
  readonly arrivedAt: number;
}

interface KeptEvent {
  readonly bookKey: string | null;
  readonly occurredAt: string;
  readonly arrivedAt?: string;
}

/** Everything that a child did, from the events that the areas keep. */
export function recordsOf(user: User, dayOf: (at: number) => Day): readonly LearningRecord[] {
  const recorded = <const Kind extends LearningRecord['kind'], Event extends KeptEvent>(
    kind: Kind,
    events: Iterable<Event>,
    timeOf = ({ occurredAt }: Event) => occurredAt,
  ): Recorded<Kind, Event>[] =>
    Array.from(events, (event) => {
      const { bookKey, arrivedAt = event.occurredAt } = event;
      const at = happenedAt({ occurredAt: timeOf(event), arrivedAt });
      return { kind, event, bookKey, at, day: dayOf(at), arrivedAt: Date.parse(arrivedAt) };
    });
  const boundaries = readingBoundariesOf(user);
  return [
    ...recorded('attempt', [...exerciseAttemptsOf(user).values()].filter(isCounted)),
    ...recorded('sound', audioTapsOf(user).values()),
    ...recorded(
      'word',
      [...wordChangesOf(user).values()].filter(({ status }) => status === 'APPLIED'),
    ),
    ...recorded('look-up', wordLookUpsOf(user).values()),
    // A round that was read offline is reported later. It happened when its reading ended.
    ...recorded(
      'round',
      followAlongRoundsOf(user).values(),
      ({ sessionId, occurredAt }) => boundaries.get(`${sessionId}_ENDED`)?.occurredAt ?? occurredAt,
    ),
    ...recorded('reading', boundaries.values()),
  ];
}

export function groupBy<K>(records: Iterable<LearningRecord>, keyOf: (record: LearningRecord) => K): Map<K, LearningRecord[]> {
  const groups = new Map<K, LearningRecord[]>();
  for (const record of records) {
    const key = keyOf(record);
    const group = groups.get(key);
    if (group) group.push(record);
    else groups.set(key, [record]);
  }
  return groups;
}
