import { Hono } from 'hono';
import type { Backend } from '../backend';
import { isCounted } from '../practice/counted-modules';
import { answer } from '../server/answers';
import { lastLearnedOf, moduleBadgesOf, roundsOfBook } from '../server/learning-records';

/** The books that a child has learned with, as the shelf shows them. */
export function learnedBooks({ library, sessions: { signedIn } }: Backend): Hono {
  return new Hono().get('/api/v1/learning/books', signedIn, (c) => {
    const { user } = c.var;
    const lastLearned = lastLearnedOf(user);
    return answer(
      c,
      library.books.flatMap(({ key, revisionId }) => {
        const at = lastLearned.get(key);
        if (at === undefined) return [];
        const moduleBadges = [...moduleBadgesOf(user).values()].filter((badge) => badge.bookKey === key && isCounted(badge));
        const badgeCount = moduleBadges.length + (roundsOfBook(user, key).length > 0 ? 1 : 0);
        return [{ bookKey: key, revisionId, badgeCount, lastLearnedAt: new Date(at).toISOString() }];
      }),
    );
  });
}
