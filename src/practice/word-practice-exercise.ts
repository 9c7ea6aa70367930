import { FormatError } from '../base/errors';
import { list, orFail, textIfAny, type JsonObject } from '../base/json';
import { exercisesAt, optionsBetween, question, trimmed, type ExerciseOption, type Question } from './question';

/** An exercise about one word of the book, as far as all of them are alike. */
interface WordPracticeExercise extends Question {
  /** Answers to choose from, or letters. */
  readonly options: readonly ExerciseOption[];
  /** All of it, for what only some exercises have. */
  readonly source: JsonObject;
}

const references = orFail(list(trimmed), '单词练习包含重复或空引用');

/** Null when the book has none. */
export function wordExercises(
  document: JsonObject,
  section: string,
  type: string,
  [least, most]: readonly [least: number, most: number],
): readonly WordPracticeExercise[] | null {
  const exercises = exercisesAt(document, 'word_practice', 'sections', section);
  return (
    exercises?.map((source, index) => {
      const asked = question(source);
      const hasGap = type === 'story_gap';
      if (source.type !== type || (!asked.prompt && !hasGap)) throw new FormatError('单词练习缺少必填字段');
      if (references(source.word_refs).length !== 1) throw new FormatError('单词练习选项或单词引用无效');
      const options = optionsBetween(least, most)(source.tiles ?? source.options, `${section}[${index}]`);
      return { ...asked, translation: textIfAny(source.source_translation), options, source };
    }) ?? null
  );
}
