import type { Texts } from '../l10n/texts';
import { highlightedRanges, type WordToken } from '../ui/word-tokens';
import type { LearningItem } from './learning-items';

export function headwordOrPlaceholder({ headword }: LearningItem, text: Texts<'learning'>): string {
  return headword ?? text.hub.thisWord;
}

const normalized = (text: string) => text.trim().replace(/\s+/g, ' ').toLowerCase();

/** The form that the story uses, when it isn't the headword itself. */
export function distinctFormInStory(item: LearningItem, text: Texts<'learning'>): string | null {
  const form = item.formInStory;
  return form !== null && normalized(form) !== normalized(headwordOrPlaceholder(item, text)) ? form : null;
}

/** The one place in the story sentence where this form stands; null when it stands nowhere, or at several places that count alike. */
export function placeOfStoryForm({ source }: LearningItem, form: string): WordToken<string> | null {
  const folded = (word: string) => word.toLowerCase().replaceAll('’', "'");
  const places = source.lookupWords?.filter((word) => folded(word.text) === folded(form)) ?? [];
  const emphasized = highlightedRanges(source.segments);
  const meant =
    places.length < 2
      ? places
      : places.filter((word) => emphasized.some(({ start, end }) => start <= word.start && word.end <= end));
  return meant.length === 1 ? (meant[0] ?? null) : null;
}
