/*
 * Works out how far a child has come in each module of a book and keeps the badge once every
 * exercise in it was right. Awarding happens when a new attempt is kept; the other functions only
 * read. Progress is counted from the attempts each time, while a badge is stored and stays even if
 * a later edition has more exercises.
 */
import type { Book, Locale } from '../library/library';
import { type ExerciseAttempt, moduleBadgesOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { isCounted } from './counted-modules';
import type { Json } from './exercise';
import type { BookExercises, Exercises, ModuleOfBook } from './exercises';

/**
 * Holds no revision, so a badge is found again in every edition: "the-red-kite ORIGINAL_TYPING".
 */
const nameOf = (bookKey: string, moduleCode: string): string => `${bookKey} ${moduleCode}`;

/**
 * Modules that aren't counted get no badge, no progress and no place in the totals.
 */
const withBadges = ({ modules }: BookExercises): readonly ModuleOfBook[] =>
  modules.filter(({ module }) => isCounted({ moduleCode: module.code }));

/** Passed is what was right once, whatever was answered later. */
function passedOf(attempts: readonly ExerciseAttempt[], { exercises }: ModuleOfBook): number {
  // A set, so an exercise that was right three times counts once. Counting goes over the module's
  // own exercises, so the result can't exceed their number.
  const passed = new Set(attempts.filter(({ correct }) => correct).map(({ exerciseId }) => exerciseId));
  return exercises.filter(({ id }) => passed.has(id)).length;
}

/**
 * One module as the child sees it. The passed count runs from 0 to the required one. `supported`
 * is false where the book has no exercises of the kind, and `awardedAt` is null until there is a
 * badge.
 */
export interface BadgeProgress {
  readonly moduleCode: string;
  readonly title: string;
  readonly group: string;
  readonly supported: boolean;
  readonly requiredExerciseCount: number;
  readonly passedExerciseCount: number;
  readonly awarded: boolean;
  readonly awardedAt: string | null;
  readonly seen: boolean;
}

/** How far each kind of exercise is from its badge. */
export function badgeProgress(
  exercises: Exercises,
  user: User,
  book: Book,
  locale: Locale,
  attempts = exercises.attemptsIn(book, user),
): readonly BadgeProgress[] {
  return withBadges(exercises.of(book)).map((own) => {
    const { code, group, title } = own.module;
    // Taken from the stored badges and not from the counts, so it can be awarded while the passed
    // count is below the required one, as after an edition with new exercises.
    const badge = moduleBadgesOf(user).get(nameOf(book.key, code));
    return {
      moduleCode: code,
      title: title[locale],
      group,
      supported: own.exercises.length > 0,
      requiredExerciseCount: own.exercises.length,
      passedExerciseCount: passedOf(attempts, own),
      awarded: badge !== undefined,
      awardedAt: badge?.awardedAt ?? null,
      seen: badge !== undefined,
    };
  });
}

/** A badge is earned once for a book; new revisions of the book leave it alone. */
export function awardWhenPassed(exercises: Exercises, user: User, book: Book, attempt: ExerciseAttempt): void {
  const { bookKey, moduleCode, attemptId, occurredAt } = attempt;
  const own = withBadges(exercises.of(book)).find(({ module }) => module.code === moduleCode);
  const badges = moduleBadgesOf(user);
  const name = nameOf(bookKey, moduleCode);
  // Nothing happens for a module that isn't counted, for a badge already there, or while an
  // exercise is open: 2 of 3 passed stops here, 3 of 3 goes on.
  if (!own || badges.has(name) || passedOf(exercises.attemptsIn(book, user), own) < own.exercises.length) return;
  // Dated by when the answer was given, which can be earlier than when it arrived. The attempt's
  // id is kept so that `awardOf` can recognise it.
  badges.set(name, { bookKey, moduleCode, attemptId, awardedAt: occurredAt });
}

/** The badge of the module that was practised, when there is one. Asked again, the attempt that earned it says so again. */
export function awardOf(
  user: User,
  practice: BookExercises,
  { bookKey, moduleCode, attemptId }: ExerciseAttempt,
  locale: Locale,
): Json | null {
  const badges = moduleBadgesOf(user);
  const badge = badges.get(nameOf(bookKey, moduleCode));
  // Modules without exercises are left out, so that the total can be reached.
  const offered = withBadges(practice).filter(({ exercises }) => exercises.length > 0);
  const own = offered.find(({ module }) => module.code === moduleCode);
  if (!badge || !own) return null;
  return {
    moduleCode,
    title: own.module.title[locale],
    awardedAt: badge.awardedAt,
    newlyAwarded: badge.attemptId === attemptId,
    bookAwardedCount: offered.filter(({ module }) => badges.has(nameOf(bookKey, module.code))).length,
    bookTotalCount: offered.length,
  };
}
