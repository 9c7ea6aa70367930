import type { ExerciseOption } from '../question';
import type { WayToAnswer } from '../submission';

/** One of several options, by its id. */
export function choosing(options: readonly ExerciseOption[]): WayToAnswer<string | null> {
  return {
    empty: null,
    sent: (chosen) => chosen,
    restored: (sent) => options.find(({ id }) => id === sent)?.id ?? null,
  };
}
