import type { Library } from '../library/library';
import { isCounted } from '../practice/counted-modules';
import { moduleBadgesOf } from '../server/learning-records';
import type { User } from '../server/sessions';
import { firstRoundOf } from './book-statistics';
import type { Day } from './calendar';
import { groupBy, type LearningRecord } from './records';
import { Tally, tallyByModule } from './tally';

const groupsOnAPage = 5;

interface Asked {
  readonly library: Library;
  readonly user: User;
  /** All records of the child up to the moment that the log tells of. */
  readonly records: readonly LearningRecord[];
  readonly day: Day;
  readonly dayOf: (at: number) => Day;
  /** How many groups the earlier pages had. */
  readonly from: number;
}

/** One day in detail: a group for each book, and for words that belong to none. */
export function dailyLog({ library, user, records, day, dayOf, from }: Asked) {
  const ofDay = records.filter((record) => record.day === day);
  const badgeDays = badgeDaysOf(user, records, dayOf);
  const groups = Array.from(groupBy(ofDay, groupKeyOf), ([groupKey, own]) => {
    const bookKey = own[0]?.bookKey ?? null;
    const tally = Tally.of(own);
    return {
      bookKey,
      groupKey,
      title: bookKey === null ? (titles[groupKey] ?? groupKey) : (library.find(bookKey)?.source.title ?? bookKey),
      ...figures(tally),
      uniqueExercises: tally.uniqueExercises,
      badgesAwarded: badgeDays.filter((badge) => badge.bookKey === bookKey && badge.day === day).length,
      modules: tallyByModule(own)
        .filter(({ attempts }) => attempts.length > 0)
        .map((module) => ({
          code: module.code,
          title: module.title,
          exerciseAttempts: module.tally.exerciseAttempts,
          uniqueExercises: module.tally.uniqueExercises,
          correctAttempts: module.tally.correctAttempts,
          scoreRate: module.tally.scoreRate,
        })),
    };
  });
  // Books first, and among them those in which most was done.
  groups.sort(
    (a, b) =>
      Number(a.bookKey === null) - Number(b.bookKey === null) ||
      b.contributionPoints - a.contributionPoints ||
      a.groupKey.localeCompare(b.groupKey),
  );
  const to = from + groupsOnAPage;
  const whole = Tally.of(ofDay);
  return {
    summary: { learningBookCount: whole.books.size, ...figures(whole) },
    groups: groups.slice(from, to),
    nextCursor: to < groups.length ? String(to) : null,
    wordbookHistoryComplete: true,
  };
}

const wordbook = '@wordbook';
const lookedUp = '';
const titles: Readonly<Record<string, string>> = { [wordbook]: '单词本', [lookedUp]: '词典' };

const groupKeyOf = ({ bookKey, kind }: LearningRecord): string => bookKey ?? (kind === 'look-up' ? lookedUp : wordbook);

const figures = (tally: Tally) => ({
  exerciseAttempts: tally.exerciseAttempts,
  correctAttempts: tally.correctAttempts,
  wordAdditions: tally.wordAdditions,
  wordRemovals: tally.wordRemovals,
  followAlongRounds: tally.followAlongRounds,
  wordLookups: tally.wordLookups,
  audioTaps: tally.audioTaps,
  contributionPoints: tally.contributionPoints,
});

function badgeDaysOf(user: User, records: readonly LearningRecord[], dayOf: (at: number) => Day) {
  // A badge that was earned after the moment of the log belongs to an answer that isn't in it.
  const told = new Set(records.map(({ kind, event }) => (kind === 'attempt' ? event.attemptId : undefined)));
  const ofModules = [...moduleBadgesOf(user).values()].filter((badge) => isCounted(badge) && told.has(badge.attemptId));
  const ofRounds = Array.from(
    groupBy(records, ({ bookKey }) => bookKey),
    ([bookKey, own]) => ({
      bookKey,
      awardedAt: firstRoundOf(own),
    }),
  );
  return [...ofModules, ...ofRounds].flatMap(({ bookKey, awardedAt }) =>
    awardedAt === null ? [] : [{ bookKey, day: dayOf(Date.parse(awardedAt)) }],
  );
}
