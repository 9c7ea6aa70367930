import { FormatError } from '../../base/errors';
import { anyObject, filledText, list, object, oneOf, orFail, positiveInteger, type JsonObject, type Read } from '../../base/json';
import { translatedQuestion, type ChoiceQuestion } from '../choice/content';
import { sectionExercises } from '../practice-exercise';

/** A part of the story, with the questions about it. */
export interface ReadingPassageGroup {
  readonly paragraphs: readonly (readonly PassageSentence[])[];
  readonly questions: readonly ChoiceQuestion[];
}

const sentence = orFail(object({ sentence_id: filledText, text_en: filledText }), 'Invalid reading comprehension sentence');

export type PassageSentence = Read<typeof sentence>;

const passageFields = orFail(
  object({ schema_version: oneOf('1.0'), paragraphs: list(list(sentence)) }),
  'Invalid reading comprehension passage',
);

const groups = orFail(
  list(object({ paragraph_count: positiveInteger, exercise_count: oneOf(4) })),
  'Invalid reading comprehension groups',
);

/** A long story comes in two passages. Null when the book has no questions about it. */
export function parseReadingPassages(document: JsonObject): readonly ReadingPassageGroup[] | null {
  const exercises = sectionExercises(document, 'reading_comprehension');
  if (!exercises) return null;
  const questions = exercises.map((exercise) => {
    const asked = translatedQuestion(exercise);
    const sound = exercise.type === 'single_choice' && exercise.options.length === 4 && !exercise.audioPath && asked.translation;
    if (!sound || exercises.length < 2) throw new FormatError('Invalid reading comprehension questions');
    return asked;
  });
  const section = anyObject(anyObject(document.practice_sections).reading_comprehension);
  const { paragraphs } = passageFields(section);
  const ids = paragraphs.flatMap((paragraph) => paragraph.map((each) => each.sentence_id));
  if (paragraphs.length === 0) throw new FormatError('Invalid reading comprehension passage');
  if (paragraphs.some(({ length }) => length === 0)) throw new FormatError('Invalid reading comprehension paragraph');
  if (new Set(ids).size !== ids.length) throw new FormatError('Invalid reading comprehension sentence');
  return 'passages' in section ? inGroups(section.passages, { paragraphs, questions }) : [{ paragraphs, questions }];
}

function inGroups(source: unknown, { paragraphs, questions }: ReadingPassageGroup): readonly ReadingPassageGroup[] {
  const [first, second, ...more] = groups(source);
  const half = first?.paragraph_count ?? 0;
  if (!second || more.length > 0 || questions.length !== 8 || half + second.paragraph_count !== paragraphs.length) {
    throw new FormatError('Invalid reading comprehension groups');
  }
  return [
    { paragraphs: paragraphs.slice(0, half), questions: questions.slice(0, 4) },
    { paragraphs: paragraphs.slice(half), questions: questions.slice(4) },
  ];
}
