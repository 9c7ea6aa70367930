import { useCurrentBook } from '../current-book';
import type { ExercisePageProps } from '../exercise-kind';
import type { SpellingQuestion } from './content';
import { SpellingQuestionView } from './spelling-question';

export function SpellingPage({ content }: ExercisePageProps<readonly SpellingQuestion[]>) {
  const { exercises } = useCurrentBook();
  const firstOpen = content.find(({ id }) => !exercises.lastAnswer(id)?.result.correct);
  return content.map((question, index) => (
    <SpellingQuestionView key={question.id} number={index + 1} question={question} begins={question === firstOpen} />
  ));
}
