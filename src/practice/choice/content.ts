import { FormatError } from '../../base/errors';
import { list, looseText, object, optional, orFail, type JsonObject } from '../../base/json';
import type { LearningItemContext } from '../../lessons/learning-items';
import { parseLearningLookupWords } from '../../lessons/lookup-words';
import type { PracticeExercise } from '../practice-exercise';
import { trimmed, type ExerciseOption, type Question } from '../question';
import { wordExercises } from '../word-practice-exercise';

/** A question with several answers, one of which is right. */
export interface ChoiceQuestion extends Question {
  readonly way: 'choice';
  readonly type: 'single_choice' | 'fill_blank' | 'word_match' | 'story_gap';
  readonly options: readonly ExerciseOption[];
}

/** What does this word mean? */
export function matchingQuestions(document: JsonObject): readonly ChoiceQuestion[] | null {
  const exercises = wordExercises(document, 'word_match', 'word_match', [3, 6]);
  return exercises?.map((asked) => ({ ...asked, way: 'choice', type: 'word_match' })) ?? null;
}

/** Which word is missing from a sentence of the story? */
export function storyGapQuestions(document: JsonObject, { report }: LearningItemContext): readonly ChoiceQuestion[] | null {
  const exercises = wordExercises(document, 'story_gap', 'story_gap', [3, 4]);
  return (
    exercises?.map(({ source, ...asked }) => {
      const prompt = textWithGap(source.prompt_segments);
      const lookupWords = parseLearningLookupWords(source.prompt_lookup_words, prompt, (error) =>
        report(error, '解析故事补词原句查词词位时'),
      );
      return { ...asked, way: 'choice', type: 'story_gap', prompt, lookupWords };
    }) ?? null
  );
}

const translation = orFail(optional(trimmed), '练习题干翻译无效');

/** A question in English with its translation into the language of explanations. */
export function translatedQuestion({ source, ...asked }: PracticeExercise): ChoiceQuestion {
  return {
    ...asked,
    way: 'choice',
    type: 'single_choice',
    lookupWords: null,
    translation: translation(source.prompt_translation),
  };
}

const segments = list(object({ text: looseText, blank: (value) => value === true }));

/** The gap is written with these nine characters, because the service counts them in the places of the words after it. */
const textWithGap = orFail((value, path): string => {
  const read = segments(value, path);
  if (read.filter(({ blank }) => blank).length !== 1) throw new FormatError(`${path}: expected one gap`);
  return read.map(({ text, blank }) => (blank ? '  _____  ' : text)).join('');
}, '故事补词题干无效');
