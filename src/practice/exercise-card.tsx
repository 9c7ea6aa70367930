import type { ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { useStore } from '../ui/use-store';
import type { AnswerValue } from './attempt';
import styles from './exercise-card.module.css';
import type { Question } from './question';
import type { Submission } from './submission';
import { Verdict } from './verdict';

const { useText } = textsOf('practice');

interface ExerciseCardProps {
  readonly number: number;
  readonly question: Question;
  readonly translation?: string | null;
  /** Takes the place of the question's own prompt. */
  readonly prompt?: ReactNode;
  readonly submission: Submission;
  /** Null until it is complete. */
  readonly answer: AnswerValue | null;
  /** The words of an answer, for telling the right one. */
  readonly readAnswer: (answer: AnswerValue) => string | null;
  /** Where the answer is put together. */
  readonly children: ReactNode;
}

/** The frame of every exercise: what is asked, the answer, and what the service says of it. */
export function ExerciseCard({
  number,
  question,
  translation,
  prompt,
  submission,
  answer,
  readAnswer,
  children,
}: ExerciseCardProps) {
  const text = useText();
  const { submitting, result, notice } = useStore(submission.state);
  return (
    <Card className={styles.card} data-testid={question.id}>
      <h3 className={styles.number}>{text.practice.question({ number })}</h3>
      <p className={styles.instruction}>{question.instruction}</p>
      <p lang="en" className={styles.prompt}>
        {prompt ?? question.prompt}
      </p>
      {translation && <p className={styles.translation}>{translation}</p>}
      {children}
      <Verdict result={result} notice={notice} readAnswer={readAnswer} />
      <Button
        size="child"
        icon="check"
        busy={submitting}
        disabled={answer === null}
        data-testid={`submit-${question.id}`}
        onClick={() => answer !== null && void submission.submit(answer)}
      >
        {result ? text.practice.practiseAgain : text.practice.submitAnswer}
      </Button>
    </Card>
  );
}
