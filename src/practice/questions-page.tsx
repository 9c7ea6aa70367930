import { ChoiceQuestionView } from './choice/choice-question';
import type { ChoiceQuestion } from './choice/content';
import type { ExercisePageProps } from './exercise-kind';
import { OrderingQuestionView } from './ordering/ordering-question';
import type { SectionQuestion } from './section-questions';

/** Questions one below the other, each answered in its own way. */
export function QuestionsPage({ content }: ExercisePageProps<readonly SectionQuestion[]>) {
  const firstOrdering = content.find(({ way }) => way === 'ordering');
  return content.map((question, index) =>
    question.way === 'choice' ? (
      <ChoiceQuestionView key={question.id} number={index + 1} question={question} />
    ) : (
      <OrderingQuestionView key={question.id} number={index + 1} question={question} showHow={question === firstOrdering} />
    ),
  );
}

/** Questions that ask for a word of the book. */
export function WordPracticeView({ content }: ExercisePageProps<readonly ChoiceQuestion[]>) {
  return content.map((question, index) => <ChoiceQuestionView key={question.id} number={index + 1} question={question} ofWord />);
}
