import type { Book } from '../library/library';
import { badgeProgress, type BadgeProgress } from '../practice/badges';
import { isCounted } from '../practice/counted-modules';
import type { Exercises } from '../practice/exercises';
import type { ExerciseAttempt } from '../server/learning-records';
import type { User } from '../server/sessions';
import type { LearningRecord } from './records';
import { type ModuleTally, rate, Tally, tallyByModule } from './tally';

/** All that was ever done in one book, and how far its badges are. */
export function bookStatistics(exercises: Exercises, user: User, book: Book, records: readonly LearningRecord[]) {
  const tally = Tally.of(records);
  const practice = exercises.of(book);
  // To look through all answers of a child for each of hundreds of books would take seconds.
  const own = records.flatMap(({ kind, event }) => (kind === 'attempt' ? event : []));
  const attempts = exercises.attemptsIn(book, user, own);
  const moduleBadges = badgeProgress(exercises, user, book, 'zh-Hans', attempts);
  const ids = practice.modules.filter(({ module }) => isCounted({ moduleCode: module.code })).flatMap((own) => own.exercises);
  const current = currentRevision(attempts, new Set(ids.map(({ id }) => id)));
  return {
    bookKey: book.key,
    title: book.source.title,
    lastActiveAt: new Date(tally.last).toISOString(),
    ...tally.answers,
    currentRevisionExerciseCount: ids.length,
    currentRevisionAttemptedCount: current.attempted,
    currentRevisionCoverage: rate(current.attempted, ids.length),
    currentRevisionPassedCount: current.passed,
    moduleBadgeCount: moduleBadges.filter(({ awarded }) => awarded).length,
    followAlongRounds: tally.followAlongRounds,
    followAlongBadgeAwardedAt: firstRoundOf(records),
    available: true,
    wordbookChanges: tally.wordbookChanges,
    moduleBadges,
    moduleStatistics: tallyByModule(records).map(moduleStatistics),
  };
}

/** The first round that was read along to its end earns the badge. */
export function firstRoundOf(records: readonly LearningRecord[]): string | null {
  const rounds = records.filter(({ kind }) => kind === 'round').map(({ at }) => at);
  return rounds.length > 0 ? new Date(Math.min(...rounds)).toISOString() : null;
}

/** Whether every badge that a book has is earned. */
export const isComplete = (badges: readonly BadgeProgress[], firstRound: string | null): boolean =>
  firstRound !== null &&
  badges.some(({ supported }) => supported) &&
  badges.every(({ supported, awarded }) => awarded || !supported);

function currentRevision(attempts: readonly ExerciseAttempt[], ids: ReadonlySet<string>) {
  const counted = attempts.filter(({ exerciseId }) => ids.has(exerciseId));
  const count = (some: typeof counted) => new Set(some.map(({ exerciseId }) => exerciseId)).size;
  return { attempted: count(counted), passed: count(counted.filter(({ correct }) => correct)) };
}

function moduleStatistics({ code, tally, attempts }: ModuleTally) {
  const last = attempts.at(-1);
  const answer = last?.kind === 'attempt' ? last.event.answer : undefined;
  const duration = code === 'ORIGINAL_TYPING' && (answer as { durationMs?: number | null } | undefined)?.durationMs;
  const rightAtFirst = [...tally.firstAnswers.values()].filter(Boolean).length;
  return {
    moduleCode: code,
    ...tally.answers,
    lastAttemptedAt: last ? new Date(last.at).toISOString() : null,
    lastDurationMs: duration || null,
    firstAttemptCorrectCount: rightAtFirst,
    firstAttemptAccuracy: rate(rightAtFirst, tally.uniqueExercises),
  };
}
