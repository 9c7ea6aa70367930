import type { BookSource } from '../library/book-source';
import type { Book, Locale } from '../library/library';
import { choice, inLanguage, type Json } from './exercise';
import type { Practice } from './practice';

const idOf = (index: number): string => `reading_comprehension_${index + 1}`;
const inPassage = 4;

/** Questions about the story, with its text beside them. A long story is read in two halves. */
export function readingComprehension(book: Book): Practice {
  const questions = questionsOf(book);
  const pages = book.source.pages.map((_, page) => book.story.filter(({ pageNumber }) => pageNumber === page + 1));
  const half = pagesOfFirstHalf(book);
  // A page without words is no paragraph.
  const halves = [pages.slice(0, half), pages.slice(half)].map((part) => part.filter(({ length }) => length > 0));
  return {
    exercises: questions.map((question, index) =>
      choice(book, {
        id: idOf(index),
        type: 'single_choice',
        instruction: { 'zh-Hans': '读一读，选出正确答案。', en: 'Read and choose.', ja: 'よんで えらぼう。' },
        prompt: question.question,
        right: question.answer,
        wrong: question.wrong,
        explanation: question.because,
        more: (locale) => ({ learning_refs: [], prompt_translation: inLanguage(question.explained, locale) }),
      }),
    ),
    beside: () => ({
      schema_version: '1.0',
      paragraphs: halves.flat().map((sentences) => sentences.map(({ id, text }) => ({ sentence_id: id, text_en: text }))),
      ...(questions.length > inPassage
        ? { passages: halves.map(({ length }) => ({ paragraph_count: length, exercise_count: inPassage })) }
        : {}),
    }),
  };
}

/** Passages have four questions each, with four answers: a book that is being written may not have them all yet. */
function questionsOf({ source: { questions } }: Book): BookSource['questions'] {
  const areWhole = [inPassage, 2 * inPassage].includes(questions.length) && questions.every(({ wrong }) => wrong.length === 3);
  return areWhole ? questions : [];
}

const pagesOfFirstHalf = ({ source }: Book): number => Math.ceil(source.pages.length / 2);

/** The story in the child's language, and which sentences prove each answer. It is sent after the answers. */
export function readingReview(
  book: Book,
  locale: Locale,
): {
  readonly sentences: readonly Json[];
  readonly evidenceByExercise: Readonly<Record<string, readonly string[]>>;
  /** The questions about each passage. */
  readonly passages: readonly (readonly string[])[];
} {
  const { source, story } = book;
  const half = pagesOfFirstHalf(book);
  const isAbout = (question: number, page: number): boolean =>
    source.questions.length <= inPassage || question < inPassage === page <= half;
  const questions = source.questions.map((_, index) => idOf(index));
  return {
    passages: [questions.slice(0, inPassage), questions.slice(inPassage)].filter(({ length }) => length > 0),
    sentences: story.map(({ id, explained }) => ({ sentenceId: id, translation: inLanguage(explained, locale) })),
    evidenceByExercise: Object.fromEntries(
      source.questions.map(({ evidence }, index) => [
        idOf(index),
        story.filter(({ text, pageNumber }) => evidence.includes(text) && isAbout(index, pageNumber)).map(({ id }) => id),
      ]),
    ),
  };
}
