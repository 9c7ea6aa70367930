import type { ExercisePageProps } from '../exercise-kind';
import type { SpellingQuestion } from './content';
import { SpellingQuestionView } from './spelling-question';

export function SpellingPage({ content, ...tools }: ExercisePageProps<readonly SpellingQuestion[]>) {
  return content.map((question, index) => (
    <SpellingQuestionView key={question.id} number={index + 1} question={question} tools={tools} />
  ));
}
