import type { ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import type { AnswerValue } from './attempt';
import styles from './exercise-card.module.css';
import type { ExerciseTools } from './exercise-kind';
import type { Question } from './question';
import { ReadAloudButton } from './read-aloud-button';
import type { Submission } from './submission';
import { Verdict } from './verdict';

const { useText } = textsOf('practice');

export interface ExerciseCardProps {
  readonly number: number;
  readonly question: Question;
  readonly tools: ExerciseTools;
  readonly submission: Pick<Submission<unknown>, 'state' | 'ready' | 'submit' | 'startAgain'>;
  /** The words of an answer, for telling the right one. */
  readonly readAnswer: (answer: AnswerValue) => string | null;
  /** What is asked about: a `Prompt`, or whatever takes its place. */
  readonly prompt: ReactNode;
  /** What a child who can't read should hear beside the question: the answers to choose from. */
  readonly spoken?: readonly string[];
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
  tools,
  submission,
  readAnswer,
  prompt,
  spoken = [],
  embedded = false,
  afterVerdict,
  children,
}: ExerciseCardProps) {
  const { practice } = useText();
  const { submitting, result, notice } = useStore(submission.state);
  const Frame = embedded ? 'section' : Card;
  return (
    <Frame className={styles.card} data-testid={question.id}>
      <div className={styles.head}>
        <span className={classes(styles.number, result?.correct && styles.passed)} aria-hidden>
          {result?.correct ? <Icon name="star" size={22} selected /> : number}
        </span>
        <h3 className={styles.instruction}>
          <SpokenOnly>{practice.question({ number })}: </SpokenOnly>
          {question.instruction}
        </h3>
        <ReadAloudButton tools={tools} texts={[question.instruction, question.prompt, ...spoken]} />
      </div>
      {prompt}
      {children}
      <Verdict result={result} notice={notice} readAnswer={readAnswer} onReopen={tools.reopen} />
      {result && afterVerdict}
      {result ? (
        <Button kind="tonal" tone="secondary" icon="replay" wide busy={submitting} onClick={() => submission.startAgain()}>
          {practice.practiseAgain}
        </Button>
      ) : (
        <Button
          size="child"
          icon="check"
          wide
          busy={submitting}
          disabled={!submission.ready}
          data-testid={`exercise-submit-${question.id}`}
          onClick={() => void submission.submit()}
        >
          {practice.submitAnswer}
        </Button>
      )}
    </Frame>
  );
}
