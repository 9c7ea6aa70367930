import type { ExerciseOption } from '../question';
import type { WayToAnswer } from '../submission';
import { arrangementOf } from '../tiles/arrangement';

/** Letters in the order in which they were taken; complete when all are used. */
export function spelling(tiles: readonly ExerciseOption[]): WayToAnswer<readonly string[]> {
  return {
    empty: [],
    sent: (placed) => (placed.length === tiles.length ? placed : null),
    restored: (sent) => arrangementOf(tiles, sent),
  };
}
