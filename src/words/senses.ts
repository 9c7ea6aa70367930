import { normalizePartOfSpeech, type PartOfSpeech } from './part-of-speech';

/** One meaning of a word, in the language of explanations. */
export interface DictionaryItemModel {
  /** As a dictionary or a book writes it. */
  readonly partOfSpeech: string | null;
  readonly meaning: string;
  /** Its place in the dictionary, from 1; 0 when it has none. */
  readonly senseOrder: number;
}

/** The meanings that a word has as a noun, or as a verb, and so on. */
export interface DictionarySectionModel<Sense extends DictionaryItemModel = DictionaryItemModel> {
  readonly partOfSpeech: PartOfSpeech;
  readonly senses: readonly Sense[];
}

/** Each part of speech stands where its first meaning stood. The same meaning is told once. */
export function groupDefinitionsByPartOfSpeech<Sense extends DictionaryItemModel>(
  all: readonly Sense[],
): readonly DictionarySectionModel<Sense>[] {
  const groups = new Map<PartOfSpeech, { readonly sense: Sense; readonly order: number }[]>();
  const same = (one: Sense, other: Sense) => one.meaning.trim().toLowerCase() === other.meaning.trim().toLowerCase();
  all.forEach((sense, position) => {
    if (!sense.meaning.trim()) return;
    const key = normalizePartOfSpeech(sense.partOfSpeech);
    const group = groups.get(key) ?? [];
    groups.set(key, group);
    if (group.some((other) => same(other.sense, sense))) return;
    group.push({ sense, order: sense.senseOrder >= 1 ? sense.senseOrder : position });
  });
  return Array.from(groups, ([partOfSpeech, group]) => ({
    partOfSpeech,
    senses: group.toSorted((one, other) => one.order - other.order).map(({ sense }) => sense),
  }));
}

/** How much of a long entry is open. */
export interface SensesShown {
  readonly allGroups: boolean;
  /** The parts of speech of which every meaning is shown. */
  readonly open: readonly PartOfSpeech[];
}

export const firstSenses: SensesShown = { allGroups: false, open: [] };

/** What is open before the user taps to see more. */
export const groupsAtFirst = 3;
export const sensesAtFirst = 2;

export function shownSenses<Sense extends DictionaryItemModel>(
  groups: readonly DictionarySectionModel<Sense>[],
  { allGroups, open }: SensesShown,
): readonly DictionarySectionModel<Sense>[] {
  return groups.slice(0, allGroups ? undefined : groupsAtFirst).map(({ partOfSpeech, senses }) => ({
    partOfSpeech,
    senses: open.includes(partOfSpeech) ? senses : senses.slice(0, sensesAtFirst),
  }));
}
