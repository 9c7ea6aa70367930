import type { Texts } from '../l10n/texts';
import { learningSectionCodes, type LearningItem, type LearningSectionCode } from '../lessons/learning-items';
import type { BookLearningContent } from '../lessons/book-study';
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
}

/** The sections that every book has stand there before anybody knows what is in them. */
export function buildLearningDestinations(
  content: BookLearningContent | null,
  doors: DestinationDoors,
  readerDone: boolean,
): readonly LearningDestination[] {
  const sections = content?.learningSections ?? learningSectionCodes.map((code) => ({ code, items: null }));
  return [
    ...(doors.reader ? [{ kind: 'reader', id: 'reader', done: readerDone } as const] : []),
    ...(doors.learning
      ? sections.map(({ code, items }) => ({ kind: 'learning', id: sectionIds[code], code, items }) as const)
      : []),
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

export function destinationLook(destination: LearningDestination, text: Texts<'learning'>): DestinationLook {
  if (destination.kind === 'learning') return sectionLook(destination.code, destination.items, text);
  return { group: text.hub.book, title: text.hub.readBook, count: text.hub.readBookNote, icon: 'book', tone: 'coral' };
}

export interface DestinationGroup {
  readonly title: string;
  readonly destinations: readonly LearningDestination[];
}

/** The destinations under the names of their groups, in the order in which both first appear. */
export function groupDestinations(
  destinations: readonly LearningDestination[],
  text: Texts<'learning'>,
): readonly DestinationGroup[] {
  const titles = new Set(destinations.map((destination) => destinationLook(destination, text).group));
  return Array.from(titles, (title) => ({
    title,
    destinations: destinations.filter((destination) => destinationLook(destination, text).group === title),
  }));
}
