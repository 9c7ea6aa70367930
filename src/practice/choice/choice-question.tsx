import { ExerciseCard } from '../exercise-card';
import type { ExerciseTools } from '../exercise-kind';
import { useSubmission } from '../use-submission';
import { choosing } from './answer';
import styles from './choice-question.module.css';
import type { ChoiceQuestion } from './content';

interface ChoiceQuestionViewProps extends Pick<ExerciseTools, 'exercises'> {
  readonly number: number;
  readonly question: ChoiceQuestion;
}

/** One of several answers: a tap chooses, another one sends. */
export function ChoiceQuestionView({ number, question, exercises }: ChoiceQuestionViewProps) {
  const { id, options, gap, translation } = question;
  const [chosen, submission] = useSubmission(exercises, id, () => choosing(options));
  const word = options.find((option) => option.id === chosen)?.text;
  return (
    <ExerciseCard
      number={number}
      question={question}
      translation={translation}
      submission={submission}
      readAnswer={(answer) => options.find((option) => option.id === answer)?.text ?? null}
      prompt={gap?.map(({ text, blank }, index) => (blank ? <mark key={index}>{word ?? '_____'}</mark> : text))}
    >
      <fieldset className={styles.options} aria-label={question.instruction}>
        {options.map((option) => (
          <label key={option.id} lang="en" className={styles.option}>
            <input
              type="radio"
              name={id}
              checked={option.id === chosen}
              data-testid={`${id}-${option.id}`}
              onChange={() => submission.edit(() => option.id)}
            />
            {option.text}
          </label>
        ))}
      </fieldset>
    </ExerciseCard>
  );
}
