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
  readonly submission: Pick<Submission<unknown>, 'state' | 'complete' | 'submit' | 'startAgain'>;
  /** The words of an answer, for telling the right one. */
  readonly readAnswer: (answer: AnswerValue) => string | null;
  readonly translation?: string | null;
  /** Takes the place of the question's own prompt. */
  readonly prompt?: ReactNode;
  /** Below something that has a card already: a recording, a text. */
  readonly embedded?: boolean;
  /** Stands below the verdict, once there is one. */
  readonly afterVerdict?: ReactNode;
  /** Where the answer is put together. */
  readonly children: ReactNode;
}

/** The frame of every exercise: what is asked, the answer, and what the service says of it. */
export function ExerciseCard({
  number,
  question,
  submission,
  readAnswer,
  translation,
  prompt,
  embedded = false,
  afterVerdict,
  children,
}: ExerciseCardProps) {
  const text = useText();
  const { submitting, result, notice } = useStore(submission.state);
  const Frame = embedded ? 'section' : Card;
  return (
    <Frame className={styles.card} data-testid={question.id}>
      <h3 className={styles.number}>{text.practice.question({ number })}</h3>
      <p className={styles.instruction}>{question.instruction}</p>
      <p lang="en" className={styles.prompt}>
        {prompt ?? question.prompt}
      </p>
      {translation && <p className={styles.translation}>{translation}</p>}
      {children}
      <Verdict result={result} notice={notice} readAnswer={readAnswer} />
      {result && afterVerdict}
      <Button
        size="child"
        icon="check"
        busy={submitting}
        disabled={!submission.complete}
        data-testid={`submit-${question.id}`}
        onClick={() => (result ? submission.startAgain() : void submission.submit())}
      >
        {result ? text.practice.practiseAgain : text.practice.submitAnswer}
      </Button>
    </Frame>
  );
}
