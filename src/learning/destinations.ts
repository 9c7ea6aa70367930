import type { Texts } from '../l10n/texts';
import { learningSectionCodes, type LearningItem, type LearningSectionCode } from '../lessons/learning-items';
import type { BookLearningContent } from '../lessons/book-study';
import { badgeOf, type ExerciseHistory } from '../practice/book-exercises';
import type { OpenExercise } from '../practice/exercise-kind';
import { sectionLook, type DestinationLook } from '../lessons/section-look';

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
      readonly exercise: OpenExercise;
      /** Null while nobody knows what was answered. */
      readonly answered: number | null;
      readonly done: boolean;
    };

const sectionIds: Readonly<Record<LearningSectionCode, string>> = {
  WORD: 'vocabulary',
  PHRASE: 'phrases',
  SENTENCE: 'sentence-patterns',
  GRAMMAR: 'grammar',
};

export interface DestinationDoors {
  readonly reader: boolean;
  readonly learning: boolean;
  readonly practice: boolean;
}

/** The sections that every book has stand there before anybody knows what is in them. */
export function buildLearningDestinations(
  content: BookLearningContent<readonly OpenExercise[]> | null,
  history: ExerciseHistory | null,
  doors: DestinationDoors,
  readerDone: boolean,
): readonly LearningDestination[] {
  const sections = content?.learningSections ?? learningSectionCodes.map((code) => ({ code, items: null }));
  return [
    ...(doors.reader ? [{ kind: 'reader', id: 'reader', done: readerDone } as const] : []),
    ...(doors.learning
      ? sections.map(({ code, items }) => ({ kind: 'learning', id: sectionIds[code], code, items }) as const)
      : []),
    ...(doors.practice ? (content?.more ?? []) : []).map((exercise) => ({
      kind: 'exercise' as const,
      id: exercise.kind.id,
      exercise,
      answered: history && exercise.exerciseIds.filter((id) => history.attempts.has(id)).length,
      done: Boolean(badgeOf(history, exercise.kind.module)?.awardedAt),
    })),
  ];
}

/** The destination that an address names; the first one when it names none of them. */
export function destinationForRoute(
  section: string | null,
  destinations: readonly LearningDestination[],
): LearningDestination | undefined {
  const wanted = section?.trim().toLowerCase();
  return destinations.find(({ id }) => id === wanted) ?? destinations[0];
}

export function destinationLook(destination: LearningDestination, text: Texts<'learning' | 'practice'>): DestinationLook {
  if (destination.kind === 'exercise') return exerciseLook(destination.exercise, text);
  if (destination.kind === 'learning') return sectionLook(destination.code, destination.items, text);
  return { group: text.hub.book, title: text.hub.readBook, count: text.hub.readBookNote, icon: 'book', tone: 'coral' };
}

function exerciseLook({ kind, count }: OpenExercise, { hub, practice }: Texts<'learning' | 'practice'>): DestinationLook {
  const groups = { words: practice.groupTitles.WORD_PRACTICE, listening: hub.listeningPractice, exercises: hub.generalExercises };
  const counts = { words: hub.wordCount, sentences: hub.sentenceCount, exercises: hub.exerciseCount };
  const { icon, tone } = kind;
  return {
    group: groups[kind.group],
    title: practice.moduleTitles[kind.module],
    count: counts[kind.counts]({ count }),
    icon,
    tone,
  };
}

export interface DestinationGroup {
  readonly title: string;
  readonly destinations: readonly LearningDestination[];
}

/** The destinations under the names of their groups, in the order in which both first appear. */
export function groupDestinations(
  destinations: readonly LearningDestination[],
  text: Texts<'learning' | 'practice'>,
): readonly DestinationGroup[] {
  const titles = new Set(destinations.map((destination) => destinationLook(destination, text).group));
  return Array.from(titles, (title) => ({
    title,
    destinations: destinations.filter((destination) => destinationLook(destination, text).group === title),
  }));
}
