import type { ExercisePageProps } from '../exercise-kind';
import type { PhoneticQuestion } from './content';
import { PhoneticQuestionView } from './phonetic-question';

/** Words to be built from their sounds. */
export function PhoneticItemPanel({ content, ...tools }: ExercisePageProps<readonly PhoneticQuestion[]>) {
  return content.map((question, index) => (
    <PhoneticQuestionView key={question.id} number={index + 1} question={question} tools={tools} />
  ));
}
