import { FormatError } from '../../base/errors';
import type { JsonObject } from '../../base/json';
import { exercisesAt, optionsBetween, question, type ExerciseOption, type Question } from '../question';

/** A word to be put together from its letters. */
export interface SpellingQuestion extends Question {
  readonly tiles: readonly ExerciseOption[];
}

export function spellingQuestions(document: JsonObject): readonly SpellingQuestion[] | null {
  const exercises = exercisesAt(document, 'word_practice', 'sections', 'word_spelling');
  return (
    exercises?.map((exercise, index) => {
      const asked = question(exercise);
      if (exercise.type !== 'letter_spelling' || !asked.prompt) throw new FormatError('单词练习缺少必填字段');
      return { ...asked, tiles: optionsBetween(1, 24)(exercise.tiles, `word_spelling[${index}].tiles`) };
    }) ?? null
  );
}
