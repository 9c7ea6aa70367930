import { FormatError } from '../../base/errors';
import { flag, list, looseText, object, orElse, orFail, textIfAny, type JsonObject, type Read } from '../../base/json';
import { exercisesAt, optionsBetween, question, type ExerciseOption, type Question } from '../question';

/** A question with several answers, one of which is right. */
export interface ChoiceQuestion extends Question {
  readonly way: 'choice';
  readonly options: readonly ExerciseOption[];
  readonly translation: string | null;
  /** A sentence of the story with a gap in it, in place of a prompt. */
  readonly gap: readonly PromptSegment[] | null;
}

const promptSegment = object({ text: looseText, blank: orElse(flag, false) });

export type PromptSegment = Read<typeof promptSegment>;

const segmentsWithGap = orFail((value, path) => {
  const segments = list(promptSegment)(value, path);
  if (segments.filter(({ blank }) => blank).length !== 1) throw new FormatError(`${path}: expected one gap`);
  return segments;
}, '故事补词题干无效');

/** Questions about single words; `type` is what the service calls them. */
export function wordQuestions(
  document: JsonObject,
  section: string,
  type: 'word_match' | 'story_gap',
): readonly ChoiceQuestion[] | null {
  const hasGap = type === 'story_gap';
  const exercises = exercisesAt(document, 'word_practice', 'sections', section);
  return (
    exercises?.map((exercise, index) => {
      const asked = question(exercise);
      if (exercise.type !== type || (!hasGap && !asked.prompt)) throw new FormatError('单词练习缺少必填字段');
      return {
        ...asked,
        way: 'choice',
        options: optionsBetween(3, hasGap ? 4 : 6)(exercise.options, `${section}[${index}].options`),
        translation: textIfAny(exercise.source_translation),
        gap: hasGap ? segmentsWithGap(exercise.prompt_segments, `${section}[${index}].prompt_segments`) : null,
      };
    }) ?? null
  );
}
