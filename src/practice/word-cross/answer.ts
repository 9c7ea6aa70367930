import type { WayToAnswer } from '../submission';
import { arrangementOf } from '../tiles/arrangement';
import type { WordCrossExercise } from './content';

/** The letters that a child has put into the open places of one word, from its start. */
export function crossing(word: WordCrossExercise): WayToAnswer<readonly string[]> {
  return {
    empty: [],
    sent(entered) {
      const tiles = currentWordCrossAnswer(word, entered);
      return tiles.every((tile) => tile !== null) ? tiles : null;
    },
    restored: (sent) => arrangementOf(word.tiles, sent)?.filter((_, place) => !word.slot.fixed.has(place)) ?? null,
  };
}

/** The tile at each place of the word, whether it was given or entered; null where one is missing. */
export function currentWordCrossAnswer({ slot }: WordCrossExercise, entered: readonly string[]): readonly (string | null)[] {
  const left = [...entered];
  return Array.from({ length: slot.length }, (_, place) => slot.fixed.get(place) ?? left.shift() ?? null);
}

/** The letters to choose from, without those that earlier words have put on the board. */
export function wordCrossTileBank({ tiles, slot }: WordCrossExercise) {
  const given = new Set(slot.fixed.values());
  return tiles.filter(({ id }) => !given.has(id));
}
