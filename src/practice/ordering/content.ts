import type { ExerciseOption, Question } from '../question';

/** A sentence in pieces, to be put in their order. */
export interface OrderingQuestion extends Question {
  readonly way: 'ordering';
  readonly options: readonly ExerciseOption[];
}
