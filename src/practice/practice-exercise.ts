import { FormatError } from '../base/errors';
import { list, matching, object, oneOf, optional, orFail, type JsonObject } from '../base/json';
import { exercisesAt, optionsBetween, question, trimmed, type ExerciseOption, type Question } from './question';

const exerciseType = orFail(oneOf('single_choice', 'fill_blank', 'ordering', 'phonetic_assembly'), '不支持的练习类型');

const assetPath = orFail(
  optional(matching(/^assets\/audio\/(?!.*(?:\.\.|\/\/))[A-Za-z0-9][\w./-]*$/, 'a recording')),
  '听力音频资源无效',
);

/** An exercise of one of the `practice_sections`, as far as all of them are alike. */
export interface PracticeExercise extends Question {
  readonly type: ReturnType<typeof exerciseType>;
  readonly options: readonly ExerciseOption[];
  readonly audioPath: string | null;
  /** All of it, for what only some exercises have. */
  readonly source: JsonObject;
}

const references = orFail(object({ learning_refs: list(trimmed) }), '练习缺少关联学习项');

/** Null when the book has none. */
export function sectionExercises(document: JsonObject, section: string): readonly PracticeExercise[] | null {
  const exercises = exercisesAt(document, 'practice_sections', section);
  return (
    exercises?.map((source, index) => {
      const asked = question(source);
      if (!asked.prompt) throw new FormatError('练习缺少必填文本');
      const audioPath = assetPath(source.audio_asset_ref);
      const options = optionsBetween(audioPath ? 2 : 3, audioPath ? Infinity : 5)(source.options, `${section}[${index}].options`);
      const { learning_refs: refs } = references(source);
      if (refs.length === 0 && section !== 'reading_comprehension') throw new FormatError('练习缺少关联学习项');
      if (new Set(refs).size !== refs.length) throw new FormatError('练习选项或学习项引用无效');
      return { ...asked, type: exerciseType(source.type), options, audioPath, source };
    }) ?? null
  );
}
