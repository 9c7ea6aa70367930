/*
 * Serves the transcript of a recording and the review of a story, both held back until the
 * questions about them have been answered. Each route finds the book in the child's edition first,
 * then gathers the questions that guard the content, and sends it only if the check doesn't throw.
 */
import { Hono } from 'hono';
import type { Backend } from '../backend';
import { localized } from '../library/book-documents';
import type { Book } from '../library/library';
import { answer, notFound, Refusal } from '../server/answers';
import type { User } from '../server/sessions';
import { askedBook } from './asked-book';
import { inLanguage } from './exercise';
import { readingReview } from './reading-comprehension';

/** What would give the solutions away. It is sent once a child has answered all questions about it. */
export function afterAnswers(backend: Backend): Hono {
  const {
    exercises,
    sessions: { signedIn },
  } = backend;
  /** Each group of questions is about something that opens by itself. */
  const checkAnswered = (user: User, book: Book, ...groups: readonly (readonly string[])[]): void => {
    // Any attempt counts here, right or wrong.
    const answered = new Set(exercises.attemptsIn(book, user).map(({ exerciseId }) => exerciseId));
    // One complete group is enough: with the groups [1, 2] and [3], an answer to 3 opens the
    // content, an answer to 1 alone doesn't.
    if (groups.some((group) => group.every((exerciseId) => answered.has(exerciseId)))) return;
    throw new Refusal(409, 'EXERCISES_UNANSWERED', {
      zh: '完成全部题目后才能查看',
      en: 'Answer all questions first, then this opens',
    });
  };

  return new Hono()
    .get('/api/v2/learning/books/:bookKey/listening-materials/:materialId/transcript', signedIn, (c) => {
      const { book, locale } = askedBook(c, backend);
      const { id, lines, exerciseIds } = exercises.of(book).recording(c.req.param('materialId'));
      checkAnswered(c.var.user, book, exerciseIds);
      // A speaker "a" is sent as "speaker_a", while the narrator keeps the plain name.
      const utterances = lines.map(({ speaker, text, explained }) => ({
        speaker: speaker === 'narrator' ? speaker : `speaker_${speaker}`,
        textEn: text,
        translation: inLanguage(explained, locale),
      }));
      return answer(c, localized(book, locale, { materialId: id, utterances }));
    })
    .get('/api/v2/learning/books/:bookKey/reading-comprehension/review', signedIn, (c) => {
      const { book, locale } = askedBook(c, backend);
      const { sentences, evidenceByExercise, passages } = readingReview(book, locale);
      // Must come before the check: without passages no group could ever be complete, and the
      // child would be told to answer questions that don't exist.
      if (passages.length === 0) throw notFound();
      checkAnswered(c.var.user, book, ...passages);
      return answer(c, localized(book, locale, { sentences, evidenceByExercise }));
    });
}
