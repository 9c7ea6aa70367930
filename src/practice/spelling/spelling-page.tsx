import type { ExercisePageProps } from '../exercise-kind';
import { useExerciseTools } from '../exercise-tools';
import type { SpellingQuestion } from './content';
import { SpellingQuestionView } from './spelling-question';

export function SpellingPage({ content }: ExercisePageProps<readonly SpellingQuestion[]>) {
  const tools = useExerciseTools();
  const firstOpen = content.find(({ id }) => !tools.exercises.lastAnswer(id)?.result.correct);
  return content.map((question, index) => (
    <SpellingQuestionView key={question.id} number={index + 1} question={question} begins={question === firstOpen} />
  ));
}
