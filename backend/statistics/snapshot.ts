import type { Library } from '../library/library';
import { isCounted } from '../practice/counted-modules';
import type { Exercises } from '../practice/exercises';
import { moduleBadgesOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { wordsOf } from '../words/kept-words';
import { bookStatistics, isComplete } from './book-statistics';
import { type Day, daysUpTo, streaksOf } from './calendar';
import { groupBy, type LearningRecord } from './records';
import { contributionRules, Tally, tallyByModule } from './tally';

interface Asked {
  readonly library: Library;
  readonly exercises: Exercises;
  readonly user: User;
  readonly records: readonly LearningRecord[];
  readonly today: Day;
  readonly days: number;
}

/** The whole statistics page: all that was ever done, and the last days one by one. */
export function snapshotOf({ library, exercises, user, records, today, days }: Asked) {
  const shown = daysUpTo(today, days);
  const tallies = new Map(
    Array.from(
      groupBy(records, ({ day }) => day),
      ([day, own]) => [day, Tally.of(own)],
    ),
  );
  const activeDays = new Set([...tallies].filter(([, { active }]) => active).map(([day]) => day));
  const isInWindow = new Set(shown);
  const inWindow = records.filter(({ day }) => isInWindow.has(day));
  const recent = Tally.of(inWindow);
  const byBook = Array.from(
    groupBy(records, ({ bookKey }) => bookKey),
    ([bookKey, own]) => {
      const book = library.find(bookKey ?? '');
      return book ? [bookStatistics(exercises, user, book, own)] : [];
    },
  ).flat();

  return {
    window: { days, fromDate: shown[0], toDate: today },
    dataCoverage: { exerciseHistoryComplete: true, wordbookChangeHistoryComplete: true },
    summary: {
      ...totals(records, activeDays, today),
      currentWordbookWords: [...wordsOf(user).values()].filter(({ inWordbook }) => inWordbook).length,
      totalModuleBadges: [...moduleBadgesOf(user).values()].filter(isCounted).length,
      completedBadgeBooks: byBook.filter((book) => isComplete(book.moduleBadges, book.followAlongBadgeAwardedAt)).length,
    },
    windowSummary: {
      activeDays: shown.filter((day) => activeDays.has(day)).length,
      exerciseAttempts: recent.exerciseAttempts,
      correctAttempts: recent.correctAttempts,
      accuracy: recent.accuracy,
      wordbookChanges: recent.wordbookChanges,
    },
    daily: shown.map((day) => ({ date: day, ...dayFigures(tallies.get(day) ?? new Tally()) })),
    byModule: tallyByModule(inWindow).map(({ code, tally }) => ({ moduleCode: code, ...tally.answers })),
    byBook,
    contributionRules,
  };
}

function totals(records: readonly LearningRecord[], activeDays: ReadonlySet<Day>, today: Day) {
  const tally = Tally.of(records);
  const streaks = streaksOf(activeDays, today);
  const rounds = records.filter(({ kind }) => kind === 'round');
  return {
    totalExerciseAttempts: tally.exerciseAttempts,
    uniqueExercisesAttempted: tally.uniqueExercises,
    correctAttempts: tally.correctAttempts,
    accuracy: tally.accuracy,
    totalActiveDays: activeDays.size,
    currentStreakDays: streaks.current,
    longestStreakDays: streaks.longest,
    activeBookCount: tally.books.size,
    totalFollowAlongBadges: new Set(rounds.map(({ bookKey }) => bookKey)).size,
    totalContributionPoints: tally.contributionPoints,
    hasReadingRecords: records.some(({ kind }) => kind === 'reading'),
  };
}

function dayFigures(tally: Tally) {
  const isRecorded = Number.isFinite(tally.first);
  return {
    active: tally.active,
    exerciseAttempts: tally.exerciseAttempts,
    correctAttempts: tally.correctAttempts,
    wordbookChanges: tally.wordbookChanges,
    wordLookups: tally.wordLookups,
    audioTaps: tally.audioTaps,
    learningBookCount: tally.books.size,
    originalTypingAttempts: tally.originalTypingAttempts,
    followAlongRounds: tally.followAlongRounds,
    contributionPoints: tally.contributionPoints,
    recordedTimes: isRecorded ? { first: new Date(tally.first).toISOString(), last: new Date(tally.last).toISOString() } : {},
  };
}
