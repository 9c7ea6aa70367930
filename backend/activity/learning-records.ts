import { Hono } from 'hono';
import { answer } from '../server/answers';
import type { Backend } from '../server/backend';
import type { User } from '../server/sessions';
import type { Table } from '../server/store';

export interface AudioTap {
  readonly bookKey: string | null;
  readonly revisionId: number | null;
  readonly contentId: string;
  readonly kind: string;
  readonly entry: string;
  readonly occurredAt: string;
}

export interface ReadingBoundary {
  readonly sessionId: string;
  readonly bookKey: string;
  readonly revisionId: number;
  readonly phase: string;
  readonly occurredAt: string;
}

export interface FollowAlongRound {
  readonly bookKey: string;
  readonly revisionId: number;
  readonly sessionId: string;
  readonly occurredAt: string;
}

export interface WordChange {
  readonly wordKey: string;
  /** None for a word from the dictionary. */
  readonly bookKey: string | null;
  readonly revisionId: number | null;
  readonly sourceType: string;
  readonly sourceRefId: string;
  readonly inWordbook: boolean;
  readonly occurredAt: string;
  readonly status: 'APPLIED' | 'CONFLICT';
}

/** What a child did, event by event. Every sum that the service tells is counted from these. */
export const audioTapsOf = (user: User): Table<AudioTap> => user.table('audio-taps');
export const readingBoundariesOf = (user: User): Table<ReadingBoundary> => user.table('reading-boundaries');
export const followAlongRoundsOf = (user: User): Table<FollowAlongRound> => user.table('follow-along-rounds');
export const wordChangesOf = (user: User): Table<WordChange> => user.table('word-changes');

export function roundsOfBook(user: User, bookKey: string): readonly FollowAlongRound[] {
  return [...followAlongRoundsOf(user).values()].filter((round) => round.bookKey === bookKey);
}

/** The books that a child has learned with, for the shelf. */
export function learningRecords({ library, sessions: { signedIn } }: Backend): Hono {
  return new Hono().get('/api/v1/learning/books', signedIn, (c) => {
    const { user } = c.var;
    const lastLearned = new Map<string, number>();
    for (const events of [audioTapsOf(user), readingBoundariesOf(user), followAlongRoundsOf(user), wordChangesOf(user)]) {
      for (const { bookKey, occurredAt } of events.values()) {
        if (bookKey !== null) lastLearned.set(bookKey, Math.max(lastLearned.get(bookKey) ?? 0, Date.parse(occurredAt)));
      }
    }
    return answer(
      c,
      library.books.flatMap(({ key, revisionId }) => {
        const at = lastLearned.get(key);
        if (at === undefined) return [];
        const badgeCount = roundsOfBook(user, key).length > 0 ? 1 : 0;
        return [{ bookKey: key, revisionId, badgeCount, lastLearnedAt: new Date(at).toISOString() }];
      }),
    );
  });
}
