import { createContext } from 'react';
import { StateError } from '../base/errors';
import type { IconName } from '../ui/icon';

/** One step from an exercise: to the next one, or to another try. */
export interface Step {
  readonly label: string;
  readonly icon: IconName;
  readonly go: () => void;
}

/** Where a right answer leads: to the next exercise, and from the last one to the next part of the book. */
export const OnwardContext = createContext((exerciseId: string): Step => {
  throw new StateError(`${exerciseId} stands in no ExercisePage`);
});
