import { useEffect, useState } from 'react';
import { useStore } from '../ui/use-store';
import type { BookExercises } from './book-exercises';
import { Submission, type WayToAnswer } from './submission';

/**
 * What a child has put together, and what becomes of it:
 *
 *     const [chosen, submission] = useSubmission(exercises, id, () => choosing(options));
 *     submission.edit(() => option.id);
 */
export function useSubmission<Answer>(
  exercises: BookExercises,
  exerciseId: string,
  way: () => WayToAnswer<Answer>,
): readonly [Answer, Submission<Answer>] {
  const [submission] = useState(() => new Submission(exercises, exerciseId, way()));
  useEffect(() => submission.follow(), [submission]);
  return [useStore(submission.state, ({ answer }) => answer), submission];
}
