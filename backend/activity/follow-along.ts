import { Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, revisionChanged } from '../server/answers';
import { bodyOf, id, object, textLike } from '../server/checks';
import { followAlongRoundsOf, roundsOfBook } from '../server/learning-records';

const completion = object({ revisionId: id, sessionId: textLike(/^[\w-]{32}$/) });

/** Books read aloud from the first sentence to the last. The first round of a book earns its badge. */
export function followAlong({ library, editions, sessions: { signedIn } }: Backend): Hono {
  return new Hono()
    .get('/api/v1/learning/books/:bookKey/follow-along', signedIn, (c) => {
      const rounds = roundsOfBook(c.var.user, library.get(c.req.param('bookKey')).key);
      return answer(c, { completedRounds: rounds.length, badgeAwarded: rounds.length > 0 });
    })
    .post('/api/v1/learning/books/:bookKey/follow-along/completions', signedIn, async (c) => {
      const { user } = c.var;
      const bookKey = c.req.param('bookKey');
      const { revisionId, sessionId } = await bodyOf(c, completion);
      if (!editions.find(bookKey, revisionId)) throw revisionChanged();

      const kept = followAlongRoundsOf(user);
      const name = `${bookKey} ${sessionId}`;
      if (!kept.has(name)) kept.set(name, { bookKey, revisionId, sessionId, occurredAt: new Date().toISOString() });
      const rounds = roundsOfBook(user, bookKey);
      return answer(c, {
        completedRounds: rounds.length,
        badgeAwardedAt: rounds[0]?.occurredAt,
        newlyAwardedBadge: rounds[0]?.sessionId === sessionId,
      });
    });
}
