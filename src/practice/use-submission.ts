import { useCallback, useEffect, useState } from 'react';
import { useStore } from '../ui/use-store';
import { useCurrentBook } from './current-book';
import type { Question } from './question';
import { Submission, type SubmissionState, type WayToAnswer } from './submission';

/**
 * What a child has put together, and what becomes of it:
 *
 *     const [chosen, submission] = useSubmission(id, () => choosing(options));
 *     submission.edit(() => option.id);
 */
export function useSubmission<Answer>(exerciseId: string, way: () => WayToAnswer<Answer>): readonly [Answer, Submission<Answer>] {
  const { exercises } = useCurrentBook();
  const [submission] = useState(() => new Submission(exercises, exerciseId, way()));
  useEffect(() => submission.follow(), [submission]);
  return [useStore(submission.state, ({ answer }) => answer), submission];
}

/** The same for exercises that are shown together. */
export function useSubmissions<Asked extends Question, Answer>(
  questions: readonly Asked[],
  way: (question: Asked) => WayToAnswer<Answer>,
): readonly [readonly SubmissionState<Answer>[], readonly Submission<Answer>[]] {
  const { exercises } = useCurrentBook();
  const [submissions] = useState(() => questions.map((question) => new Submission(exercises, question.id, way(question))));
  const look = useCallback(() => submissions.map(({ state }) => state.get()), [submissions]);
  const [states, setStates] = useState(look);
  useEffect(() => {
    const draw = () => setStates(look());
    const ends = submissions.flatMap((submission) => [submission.state.subscribe(draw), submission.follow()]);
    // A verdict may have come while another part of the book was shown.
    draw();
    return () => {
      for (const end of ends) end();
    };
  }, [submissions, look]);
  return [states, submissions];
}
