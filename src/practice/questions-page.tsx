import type { ChoiceQuestion } from './choice/content';
import { ChoiceQuestionView } from './choice/choice-question';
import type { ExercisePageProps } from './exercise-kind';

/** Questions one below the other, each answered in its own way. */
export function QuestionsPage({ content, ...tools }: ExercisePageProps<readonly ChoiceQuestion[]>) {
  return content.map((question, index) => (
    <ChoiceQuestionView key={question.id} number={index + 1} question={question} tools={tools} />
  ));
}
