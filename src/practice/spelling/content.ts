import type { JsonObject } from '../../base/json';
import type { ExerciseOption, Question } from '../question';
import { wordExercises } from '../word-practice-exercise';

/** A word to be put together from its letters. */
export interface SpellingQuestion extends Question {
  readonly tiles: readonly ExerciseOption[];
}

export function spellingQuestions(document: JsonObject): readonly SpellingQuestion[] | null {
  const exercises = wordExercises(document, 'word_spelling', 'letter_spelling', [1, 24]);
  return exercises?.map(({ options, ...asked }) => ({ ...asked, tiles: options })) ?? null;
}
