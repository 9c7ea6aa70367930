import { FormatError } from '../../base/errors';
import { filledText, list, object, orFail, record } from '../../base/json';
import type { BookExercises } from '../book-exercises';
import type { ReadingPassageGroup } from './content';

/** What the service sends about a passage once all questions are answered. */
interface ReadingReview {
  /** By the ids of the sentences. */
  readonly translations: ReadonlyMap<string, string>;
  /** The sentences that prove an answer, by the ids of the questions. */
  readonly evidence: ReadonlyMap<string, readonly string[]>;
}

const review = orFail(
  object({
    sentences: list(object({ sentenceId: filledText, translation: filledText })),
    evidenceByExercise: record(list(filledText)),
  }),
  'Invalid reading comprehension review',
);

/** One review tells of the whole story: `asked` are the questions of all its passages. */
export async function fetchReadingReview(
  exercises: BookExercises,
  passage: ReadingPassageGroup,
  asked: ReadingPassageGroup['questions'],
): Promise<ReadingReview> {
  const { sentences, evidenceByExercise } = review(
    await exercises.request('reading-comprehension/review', 'reading-comprehension-review'),
  );
  const translations = new Map(sentences.map(({ sentenceId, translation }) => [sentenceId, translation]));
  const evidence = new Map(Object.entries(evidenceByExercise));
  const own = new Set(passage.paragraphs.flatMap((paragraph) => paragraph.map((sentence) => sentence.sentence_id)));
  const isWhole = passage.questions.length === asked.length;
  const fits =
    translations.size === sentences.length &&
    (!isWhole || translations.size === own.size) &&
    [...own].every((id) => translations.has(id)) &&
    evidence.size === asked.length &&
    asked.every(({ id }) => evidence.get(id)?.length) &&
    [...evidence.values()].flat().every((proof) => translations.has(proof)) &&
    passage.questions.every(({ id }) => evidence.get(id)?.every((proof) => own.has(proof)));
  if (!fits) throw new FormatError('Reading review does not match the passage');
  return { translations, evidence };
}
