import type { Loaded } from '../base/loader';
import type { AppFeatureFlags } from '../foundation/feature-flags';
import type { Texts } from '../l10n/texts';
import type { BookLearningContent } from '../lessons/book-study';
import { learningSectionCodes, type LearningItem, type LearningSectionCode } from '../lessons/learning-items';
import { sectionLook, type DestinationLook } from '../lessons/section-look';
import type { ModuleBadgeProgress } from '../practice/badges';
import { badgeOf, type BookExercises, type ExerciseHistory } from '../practice/book-exercises';
import type { ExerciseKind, OpenExercise } from '../practice/exercise-kind';
import { exerciseKinds } from '../practice/kinds';

/** One thing to do with a book. Each kind is drawn by a view of its own. */
export type LearningDestination =
  | { readonly kind: 'reader'; readonly id: 'reader'; readonly done: boolean }
  | {
      readonly kind: 'learning';
      readonly id: string;
      readonly code: LearningSectionCode;
      /** Null until they have arrived. */
      readonly items: readonly LearningItem[] | null;
    }
  | {
      readonly kind: 'exercise';
      readonly id: string;
      readonly of: ExerciseKind;
      /** Null until it has arrived. */
      readonly exercise: OpenExercise | null;
      /** Null until the earlier answers have been loaded. */
      readonly answeredCount: number | null;
      readonly historyFailed: boolean;
      readonly badgeProgress: ModuleBadgeProgress | null;
      readonly done: boolean;
    };

const sectionIds: Readonly<Record<LearningSectionCode, string>> = {
  WORD: 'vocabulary',
  PHRASE: 'phrases',
  SENTENCE: 'sentence-patterns',
  GRAMMAR: 'grammar',
};

/**
 * Before the content of a book is known, the parts that most books have stand here, so that an address can lead to them at
 * once. Those that this book lacks go when its content arrives.
 */
export function buildLearningDestinations(
  content: BookLearningContent<readonly OpenExercise[]> | null,
  exercises: BookExercises | null,
  history: Loaded<ExerciseHistory>,
  flags: AppFeatureFlags,
  readerDone: boolean,
): readonly LearningDestination[] {
  const sections = content?.learningSections ?? learningSectionCodes.map((code) => ({ code, items: null }));
  return [
    ...(flags.reader ? [{ kind: 'reader', id: 'reader', done: readerDone } as const] : []),
    ...(flags.learning
      ? sections.map(({ code, items }) => ({ kind: 'learning', id: sectionIds[code], code, items }) as const)
      : []),
    ...(flags.practice ? exerciseKinds : []).flatMap((of) => {
      const exercise = content?.more.find((opened) => opened.kind === of) ?? null;
      return content && !exercise ? [] : [exerciseDestination(of, exercise, exercises, history)];
    }),
  ];
}

function exerciseDestination(
  of: ExerciseKind,
  exercise: OpenExercise | null,
  exercises: BookExercises | null,
  { content: history, failure }: Loaded<ExerciseHistory>,
): LearningDestination {
  const badgeProgress = badgeOf(history, of.module);
  const answeredCount = exercise && history && exercise.exerciseIds.filter((id) => exercises?.lastAnswer(id)).length;
  const states = { answeredCount, historyFailed: failure !== null, badgeProgress, done: Boolean(badgeProgress?.awardedAt) };
  return { kind: 'exercise', id: of.id, of, exercise, ...states };
}

/** The destination that an address names; the first one when it names none of them. */
export function destinationIndexForRoute(
  section: string | null,
  destinations: readonly LearningDestination[],
): LearningDestination | undefined {
  const named = section?.trim().toLowerCase();
  const wanted = named === 'listening' ? 'listening-word-meaning' : named;
  return destinations.find(({ id }) => id === wanted) ?? destinations[0];
}

export function destinationLook(destination: LearningDestination, text: Texts<'learning' | 'practice'>): DestinationLook {
  const { hub } = text;
  if (destination.kind === 'exercise') return exerciseLook(destination, text);
  if (destination.kind === 'learning') return sectionLook(destination.code, destination.items, text);
  return { group: hub.book, title: hub.readBook, count: hub.readBookNote, progress: null, icon: 'book', tone: 'coral' };
}

type ExerciseDestination = Extract<LearningDestination, { readonly kind: 'exercise' }>;

function exerciseLook(destination: ExerciseDestination, { hub, practice }: Texts<'learning' | 'practice'>): DestinationLook {
  const { of, exercise } = destination;
  const groups = { words: practice.groupTitles.WORD_PRACTICE, listening: hub.listeningPractice, exercises: hub.generalExercises };
  const counts = { words: hub.wordCount, sentences: hub.sentenceCount, exercises: hub.exerciseCount };
  return {
    group: groups[of.group],
    title: practice.moduleTitles[of.module],
    count: exercise && counts[of.counts](exercise),
    progress: destinationStatusText(destination, practice),
    icon: of.icon,
    tone: of.tone,
  };
}

function destinationStatusText(
  { of, exercise, answeredCount, historyFailed, badgeProgress: badge }: ExerciseDestination,
  practice: Texts<'practice'>['practice'],
): string | null {
  if (!exercise) return null;
  if (of.tells === 'answered') {
    if (answeredCount === null) return historyFailed ? practice.progressUnavailable : null;
    return practice.answeredOfTotal({ answered: answeredCount, total: exercise.exerciseIds.length });
  }
  if (!badge || badge.awardedAt) return null;
  if (!badge.supported) return practice.badgesNotSupportedYet;
  return practice.correctOfTotal({ correct: badge.passedExerciseCount, total: badge.requiredExerciseCount });
}

interface DestinationGroup {
  readonly title: string;
  readonly destinations: readonly LearningDestination[];
}

/** The destinations under the names of their groups, in the order in which a book shows them. */
export function groupDestinations(
  destinations: readonly LearningDestination[],
  text: Texts<'learning' | 'practice'>,
): readonly DestinationGroup[] {
  const { hub, practice } = text;
  const titles = [hub.book, hub.learningContent, practice.groupTitles.WORD_PRACTICE, hub.listeningPractice, hub.generalExercises];
  return titles
    .map((title) => ({
      title,
      destinations: destinations.filter((destination) => destinationLook(destination, text).group === title),
    }))
    .filter((group) => group.destinations.length > 0);
}

/** Names a part of a book in test ids, whatever its place. */
export function practiceSessionKey(destination: LearningDestination): string {
  if (destination.kind === 'reader') return 'reader';
  if (destination.kind === 'learning') return `learning-${destination.code}`;
  const { id, group, module } = destination.of;
  if (group === 'words' && id !== 'word-cross') return `word-practice-${module.toLowerCase()}`;
  return group === 'exercises' && id !== 'original-typing' ? `exercise-${module}` : id;
}
