/*
 * Takes in answers to exercises and lists the last one to each. A submission is read against the
 * solution, then looked up by its key, and only a new one is judged, stored and counted towards a
 * badge. Both routes show an attempt through the same function, which judges the stored answer
 * again for the edition and language of the request.
 */
import { isDeepStrictEqual } from 'node:util';
import { Hono } from 'hono';
import type { Backend } from '../backend';
import { localized } from '../library/book-documents';
import type { Book, Locale } from '../library/library';
import { answer, Refusal } from '../server/answers';
import { anyObject, bodyOf, id, text } from '../server/checks';
import { type ExerciseAttempt, exerciseAttemptsOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { askedBook } from './asked-book';
import { awardOf, awardWhenPassed, badgeProgress } from './badges';
import { type Exercise, inLanguage, type Json } from './exercise';
import { type Answer, judge, readAnswer } from './judge';

/** Judges answers, keeps them, and sends them again when the book is opened the next time. */
export function attempts(backend: Backend): Hono {
  const {
    exercises,
    store,
    sessions: { signedIn },
  } = backend;

  /** The attempt with this key: a new one, or the one that was kept when the same request came before. */
  const keep = (user: User, book: Book, key: string, exercise: Exercise, given: Answer): [ExerciseAttempt, reused: boolean] => {
    const kept = exerciseAttemptsOf(user);
    // Keys are looked up among this user's attempts only, so two children may use the same one.
    const before = kept.get(key);
    if (before) {
      // Compares the contents and not the objects, since the answer was read anew from the
      // request.
      const isSame = before.bookKey === book.key && before.exerciseId === exercise.id && isDeepStrictEqual(before.answer, given);
      if (!isSame) throw keyUsedTwice();
      return [before, true];
    }
    const practice = exercises.of(book);
    const { correct, score, maxScore } = judge(exercise.solution, given);
    const attempt: ExerciseAttempt = {
      attemptId: store.nextNumber('exercise-attempts'),
      bookKey: book.key,
      revisionId: book.revisionId,
      exerciseId: exercise.id,
      moduleCode: practice.get(exercise.id).module.code,
      answer: given,
      correct,
      score,
      maxScore,
      occurredAt: givenAt(key),
      arrivedAt: new Date().toISOString(),
    };
    // Must come before the award, which counts the kept attempts: otherwise the answer that
    // completes a module would be missing from its own count.
    kept.set(key, attempt);
    awardWhenPassed(exercises, user, book, attempt);
    return [attempt, false];
  };

  return new Hono()
    .get('/api/v2/learning/books/:bookKey/exercise-attempts', signedIn, (c) => {
      const { book, locale } = askedBook(c, backend);
      const { user } = c.var;
      const practice = exercises.of(book);
      // A later attempt replaces an earlier one at the same exercise, so one is left for each.
      const last = new Map(exercises.attemptsIn(book, user).map((attempt) => [attempt.exerciseId, attempt]));
      const content = {
        bookKey: book.key,
        revisionId: book.revisionId,
        attempts: [...last.values()].flatMap((attempt) => {
          // An exercise that this edition doesn't have is left out, as there is no solution to
          // judge it by.
          const exercise = practice.find(attempt.exerciseId)?.exercise;
          return exercise ? [{ ...judged(attempt, exercise, locale), answer: attempt.answer }] : [];
        }),
        moduleBadges: badgeProgress(exercises, user, book, locale),
      };
      return answer(c, localized(book, locale, content));
    })
    .post('/api/v2/learning/books/:bookKey/exercises/:exerciseId/attempts', signedIn, async (c) => {
      const { user } = c.var;
      const body = await bodyOf(c, anyObject);
      // The body is read first because the revision stands in it here, and not in the query.
      const { book, locale } = askedBook(c, backend, id(body.revisionId, 'revisionId'));
      const practice = exercises.of(book);
      const { exercise } = practice.get(c.req.param('exerciseId'));
      // Throws on an answer that doesn't fit the exercise, so nothing malformed gets a key or an
      // attempt.
      const given = readAnswer(exercise.solution, body.answer);
      const [attempt, reused] = keep(user, book, text(body.idempotencyKey, 'idempotencyKey'), exercise, given);
      const moduleBadge = awardOf(user, practice, attempt, locale);
      return answer(c, localized(book, locale, { ...judged(attempt, exercise, locale), moduleBadge, reused }));
    });
}

const keyUsedTwice = (): Refusal =>
  new Refusal(409, 'IDEMPOTENCY_KEY_REUSED', {
    zh: '提交状态已变化，请重新提交',
    en: 'This submission has changed. Please submit it again',
  });

/** The key of an answer holds the time at which a child gave it, in microseconds. It may arrive days later, but not before. */
function givenAt(key: string): string {
  // "attempt:1700000000000000:x" gives 1,700,000,000,000 milliseconds. A key without such a time
  // gives Infinity, and the smaller value is then the present, as it is for a time that lies
  // ahead.
  const given = Number(/^attempt:(\d{16}):/.exec(key)?.[1] ?? Infinity) / 1000;
  return new Date(Math.min(given, Date.now())).toISOString();
}

/**
 * Correctness and score come from judging again, not from the stored fields. An empty explanation
 * becomes null, and so does the duration of choices and orders, which have none.
 */
function judged(attempt: ExerciseAttempt, { solution, explanation }: Exercise, locale: Locale): Json {
  const given = attempt.answer as Answer;
  return {
    attemptId: attempt.attemptId,
    exerciseId: attempt.exerciseId,
    ...judge(solution, given),
    explanation: inLanguage(explanation, locale) || null,
    submittedAt: attempt.occurredAt,
    durationMs: typeof given === 'object' && 'durationMs' in given ? given.durationMs : null,
  };
}
