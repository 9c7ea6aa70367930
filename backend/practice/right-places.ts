/*
 * Chooses where the right answer of each choice stands, spread evenly over the places; exercises
 * without withRightAt come back unchanged. Places are handed out in a mixed order, but rows of
 * three are looked for in the order of the exercises themselves. If 51 mixes all leave such a row,
 * the last one is used.
 */
import type { ChoiceSolution, Exercise } from './exercise';
import { mixed, mixedUp } from './mixing';

type Choice = Pick<ChoiceSolution, 'ids'> & { readonly id: string };

/** Spreads the right answers, so that tapping the same place each time doesn't help: never three times in a row. */
export function withRightPlacesSpread(exercises: readonly Exercise[], seed: string): Exercise[] {
  const choices = exercises.flatMap(({ id, solution }) => (solution.by === 'choice' ? [{ id, ids: solution.ids }] : []));
  const order = mixedUp(choices, seed, (served) => {
    const places = leastUsedPlaces(served, seed);
    const inRow = choices.map(({ id }) => places.get(id));
    return inRow.some((place, index) => index > 1 && place === inRow[index - 1] && place === inRow[index - 2]);
  });
  const places = leastUsedPlaces(order, seed);
  return exercises.map((exercise) => exercise.withRightAt?.(places.get(exercise.id) ?? '') ?? exercise);
}

function leastUsedPlaces(choices: readonly Choice[], seed: string): ReadonlyMap<string, string> {
  const places = new Map<string, string>();
  const uses = (place: string): number => [...places.values()].filter((used) => used === place).length;
  for (const { id, ids } of choices) {
    // Sorting is stable, so equally used places stay in mixed order. Of three ids used 1, 0 and 1
    // times, the second is taken.
    const [place = ''] = mixed(ids, `${seed} ${id}`).sort((one, other) => uses(one) - uses(other));
    places.set(id, place);
  }
  return places;
}
