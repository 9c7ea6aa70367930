import type { ExercisePageProps } from '../exercise-kind';
import type { SpellingQuestion } from './content';
import { SpellingQuestionView } from './spelling-question';

export function SpellingPage({ content, ...tools }: ExercisePageProps<readonly SpellingQuestion[]>) {
  const firstOpen = content.find(({ id }) => !tools.exercises.lastAnswer(id)?.result.correct);
  return content.map((question, index) => (
    <SpellingQuestionView
      key={question.id}
      number={index + 1}
      question={question}
      tools={tools}
      begins={question === firstOpen}
    />
  ));
}
