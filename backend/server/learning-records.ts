import type { User } from './sessions';
import type { Table } from './store';

/** What a device reports, perhaps days later. */
interface Told {
  readonly occurredAt: string;
  /** When the service heard of it: clocks of children's tablets run ahead, but nothing happened after this. */
  readonly arrivedAt?: string;
}

export const happenedAt = ({ occurredAt, arrivedAt = occurredAt }: Told): number =>
  Math.min(Date.parse(occurredAt), Date.parse(arrivedAt));

export interface AudioTap extends Told {
  readonly bookKey: string | null;
  readonly revisionId: number | null;
  readonly contentId: string;
  readonly kind: string;
  readonly entry: string;
}

export interface ReadingBoundary extends Told {
  readonly sessionId: string;
  readonly bookKey: string;
  readonly revisionId: number;
  readonly phase: string;
}

export interface FollowAlongRound {
  readonly bookKey: string;
  readonly revisionId: number;
  readonly sessionId: string;
  readonly occurredAt: string;
}

export interface WordChange extends Told {
  readonly wordKey: string;
  /** None for a word from the dictionary. */
  readonly bookKey: string | null;
  readonly revisionId: number | null;
  readonly sourceType: string;
  readonly sourceRefId: string;
  readonly inWordbook: boolean;
  readonly status: 'APPLIED' | 'CONFLICT';
}

export interface WordLookUp {
  readonly wordKey: string;
  /** None for a word that was typed. */
  readonly bookKey: string | null;
  readonly occurredAt: string;
}

export interface ExerciseAttempt extends Told {
  readonly attemptId: number;
  readonly bookKey: string;
  readonly revisionId: number;
  readonly exerciseId: string;
  readonly moduleCode: string;
  readonly answer: unknown;
  readonly correct: boolean;
  readonly score: number;
  readonly maxScore: number;
}

export interface ModuleBadge {
  readonly bookKey: string;
  readonly moduleCode: string;
  /** The attempt that earned it. */
  readonly attemptId: number;
  readonly awardedAt: string;
}

/** What a child did, event by event. Every sum that the service tells is counted from these. */
export const audioTapsOf = (user: User): Table<AudioTap> => user.table('audio-taps');
export const readingBoundariesOf = (user: User): Table<ReadingBoundary> => user.table('reading-boundaries');
export const followAlongRoundsOf = (user: User): Table<FollowAlongRound> => user.table('follow-along-rounds');
export const wordChangesOf = (user: User): Table<WordChange> => user.table('word-changes');
export const wordLookUpsOf = (user: User): Table<WordLookUp> => user.table('word-look-ups');
/** By the key that each submission carries, in the order in which they came. */
export const exerciseAttemptsOf = (user: User): Table<ExerciseAttempt> => user.table('exercise-attempts');
/** One for each kind of exercise in a book. */
export const moduleBadgesOf = (user: User): Table<ModuleBadge> => user.table('module-badges');

export function roundsOfBook(user: User, bookKey: string): readonly FollowAlongRound[] {
  return [...followAlongRoundsOf(user).values()].filter((round) => round.bookKey === bookKey);
}

/** The books that a child has learned with, each with the last time. */
export function lastLearnedOf(user: User): ReadonlyMap<string, number> {
  const lastLearned = new Map<string, number>();
  const records = [audioTapsOf, readingBoundariesOf, followAlongRoundsOf, wordChangesOf, wordLookUpsOf, exerciseAttemptsOf];
  for (const events of records.map((recordsOf) => recordsOf(user))) {
    for (const event of events.values()) {
      const { bookKey } = event;
      if (bookKey !== null) lastLearned.set(bookKey, Math.max(lastLearned.get(bookKey) ?? 0, happenedAt(event)));
    }
  }
  return lastLearned;
}
