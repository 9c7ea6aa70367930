import type { Texts } from '../l10n/texts';
import type { IconName } from '../ui/icon';
import { tapsIn } from './field-readers';
import type { ContributionRules, DailyLearningRecord } from './snapshot';

type Text = Texts<'statistics' | 'practice'>;

export interface ContributionKind {
  readonly icon: IconName;
  readonly title: (text: Text) => string;
  readonly rate: keyof ContributionRules;
  readonly countOf: (day: DailyLearningRecord) => number;
  /** What was done so often: "played". */
  readonly measure: (text: Text) => string;
}

/** All that earns points. */
export const contributionKinds = {
  practice: {
    icon: 'edit',
    title: ({ statistics }) => statistics.exerciseAnswers,
    rate: 'ordinaryPracticePointTenths',
    countOf: (day) => day.exerciseAttempts - day.originalTypingAttempts,
    measure: ({ learningLog }) => learningLog.completed,
  },
  typing: {
    icon: 'keyboard',
    title: ({ practice }) => practice.moduleTitles.ORIGINAL_TYPING,
    rate: 'originalTypingPointTenths',
    countOf: (day) => day.originalTypingAttempts,
    measure: ({ learningLog }) => learningLog.completed,
  },
  followAlong: {
    icon: 'microphone',
    title: ({ badges }) => badges.fullReadAlong,
    rate: 'followAlongPointTenths',
    countOf: (day) => day.followAlongRounds,
    measure: ({ learningLog }) => learningLog.completed,
  },
  audio: {
    icon: 'sound',
    title: ({ learningLog }) => learningLog.audioTaps,
    rate: 'audioTapPointTenths',
    countOf: (day) => tapsIn(day.audioTaps),
    measure: ({ learningLog }) => learningLog.played,
  },
  lookUps: {
    icon: 'finger',
    title: ({ learningLog }) => learningLog.wordLookups,
    rate: 'wordLookupPointTenths',
    countOf: (day) => day.wordLookups,
    measure: ({ learningLog }) => learningLog.lookedUp,
  },
  wordbook: {
    icon: 'wordbook',
    title: ({ learningLog }) => learningLog.wordbookChanges,
    rate: 'wordbookChangePointTenths',
    countOf: (day) => day.wordbookChanges,
    measure: ({ learningLog }) => learningLog.changed,
  },
} as const satisfies Readonly<Record<string, ContributionKind>>;
