import { FormatError } from '../base/errors';
import type { JsonObject } from '../base/json';
import type { ChoiceQuestion } from './choice/content';
import type { OrderingQuestion } from './ordering/content';
import { sectionExercises } from './practice-exercise';

export type SectionQuestion = ChoiceQuestion | OrderingQuestion;

/** For sections whose questions need nothing but themselves. */
export function sectionQuestions(document: JsonObject, section: string): readonly SectionQuestion[] | null {
  const exercises = sectionExercises(document, section);
  return (
    exercises?.map((exercise) => {
      const { type } = exercise;
      if (type === 'phonetic_assembly') throw new FormatError('不支持的练习类型');
      const asked = { ...exercise, lookupWords: null };
      return type === 'ordering' ? { ...asked, way: 'ordering' } : { ...asked, type, way: 'choice' };
    }) ?? null
  );
}
