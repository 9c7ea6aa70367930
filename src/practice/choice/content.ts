import { FormatError } from '../../base/errors';
import { flag, list, looseText, object, orElse, orFail, textIfAny, type JsonObject } from '../../base/json';
import { readLookupWords } from '../../lessons/lookup-words';
import type { ReadingTools } from '../exercise-kind';
import { exercisesAt, optionsBetween, question, type ExerciseOption, type Question } from '../question';

/** A question with several answers, one of which is right. */
export interface ChoiceQuestion extends Question {
  readonly way: 'choice';
  readonly options: readonly ExerciseOption[];
}

/** What does this word mean? */
export function matchingQuestions(document: JsonObject): readonly ChoiceQuestion[] | null {
  return wordQuestions(document, 'word_match', 6, (asked) => {
    if (!asked.prompt) throw new FormatError('单词练习缺少必填字段');
    return asked;
  });
}

/** Which word is missing from a sentence of the story? */
export function storyGapQuestions(document: JsonObject, { report }: ReadingTools): readonly ChoiceQuestion[] | null {
  return wordQuestions(document, 'story_gap', 4, (asked, exercise) => {
    const prompt = textWithGap(exercise.prompt_segments);
    return {
      ...asked,
      prompt,
      translation: textIfAny(exercise.source_translation),
      lookupWords: readLookupWords(exercise.prompt_lookup_words, prompt, report),
    };
  });
}

function wordQuestions(
  document: JsonObject,
  type: string,
  most: number,
  read: (asked: Question, exercise: JsonObject) => Question,
): readonly ChoiceQuestion[] | null {
  const exercises = exercisesAt(document, 'word_practice', 'sections', type);
  return (
    exercises?.map((exercise, index) => {
      if (exercise.type !== type) throw new FormatError('单词练习缺少必填字段');
      const options = optionsBetween(3, most)(exercise.options, `${type}[${index}].options`);
      return { ...read(question(exercise), exercise), way: 'choice', options };
    }) ?? null
  );
}

const segments = list(object({ text: looseText, blank: orElse(flag, false) }));

/** The places of the words behind the gap count with these nine signs. */
const textWithGap = orFail((value, path): string => {
  const read = segments(value, path);
  if (read.filter(({ blank }) => blank).length !== 1) throw new FormatError(`${path}: expected one gap`);
  return read.map(({ text, blank }) => (blank ? '  _____  ' : text)).join('');
}, '故事补词题干无效');
