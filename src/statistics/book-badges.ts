import type { BookStatistics, ModuleExerciseStats } from './book-statistics';
import { statisticsModules } from './snapshot';

type BadgeRow = BookStatistics['moduleBadges'][number];

/** The badge of one module, and how the child does there. */
export type ModuleBadge = BadgeRow & { readonly figures: ModuleExerciseStats };

/** The badges that a book shows, in the order of the modules. One that was earned stays when the book drops its exercises. */
export function moduleBadgesOf({ moduleBadges, moduleStatistics }: BookStatistics): readonly ModuleBadge[] {
  return statisticsModules.flatMap((module) => {
    const badge = moduleBadges.find((row) => row.module === module);
    const figures = moduleStatistics.find((row) => row.module === module);
    return badge && figures && (badge.supported || badge.awardedAt) ? [{ ...badge, figures }] : [];
  });
}

/** With the one for reading along. */
export function earnedBadges(book: BookStatistics) {
  const shown = moduleBadgesOf(book);
  const supported = shown.filter((badge) => badge.supported);
  const readAlong = book.followAlongBadgeAwardedAt !== null;
  return {
    earned: book.moduleBadgeCount + Number(readAlong),
    total: shown.length + 1,
    complete: readAlong && supported.length > 0 && supported.every(({ awardedAt }) => awardedAt !== null),
  };
}

/** Whether a book has a badge to show, earned or on its way. */
export function hasBadgeActivity(book: BookStatistics): boolean {
  return book.followAlongRounds > 0 || book.followAlongBadgeAwardedAt !== null || moduleBadgesOf(book).length > 0;
}

/** The book of the last days first, then the one with the newest badge, then the one that is nearest to its next. */
export function badgeBookOrder(a: BookStatistics, b: BookStatistics): number {
  return (
    b.lastActiveAt - a.lastActiveAt ||
    latestBadgeAwardedAt(b) - latestBadgeAwardedAt(a) ||
    bestOpenBadgeProgress(b) - bestOpenBadgeProgress(a) ||
    (a.title < b.title ? -1 : Number(a.title > b.title))
  );
}

function latestBadgeAwardedAt({ moduleBadges }: BookStatistics): number {
  return Math.max(0, ...moduleBadges.map(({ awardedAt }) => awardedAt?.getTime() ?? 0));
}

function bestOpenBadgeProgress({ moduleBadges }: BookStatistics): number {
  return Math.max(0, ...moduleBadges.map((badge) => (badge.supported && !badge.awardedAt ? badgeShare(badge) : 0)));
}

export function badgeShare({ passedExerciseCount, requiredExerciseCount }: BadgeRow): number {
  return requiredExerciseCount > 0 ? passedExerciseCount / requiredExerciseCount : 0;
}
