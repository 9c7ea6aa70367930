import { useContext, useEffect, useRef, type MouseEvent, type ReactNode, type RefObject } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button, type ButtonProps } from '../ui/button';
import { Card } from '../ui/card';
import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import { smoothly } from '../ui/smoothly';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import type { AnswerValue } from './attempt';
import styles from './exercise-card.module.css';
import { OnwardContext, type Step } from './onward';
import type { Question } from './question';
import { ReadAloudButton } from './read-aloud-button';
import type { Submission } from './submission';
import { Verdict } from './verdict';

const { useText } = textsOf('practice');

export interface ExerciseCardProps {
  readonly number: number;
  readonly question: Question;
  readonly submission: Pick<Submission<unknown>, 'state' | 'ready' | 'submit' | 'startAgain'>;
  /** The words of an answer, for telling the right one. */
  readonly readAnswer: (answer: AnswerValue) => string | null;
  /** What is asked about, usually an `ExercisePromptView`. */
  readonly prompt: ReactNode;
  /** Something large to look at, which stands beside all of it where there is room. */
  readonly board?: ReactNode;
  /** What a child who can't read should hear beside the question: the answers to choose from. */
  readonly spoken?: readonly string[];
  /** Stands before the question, in place of its number. */
  readonly title?: string;
  /** Also shows the points of a verdict. */
  readonly scored?: boolean;
  /** Test ids of the card and its parts, when they aren't made from the question's id. */
  readonly testIds?: { readonly card?: string; readonly number?: string; readonly submit?: string; readonly score?: string };
  /** Stands on the button while the answer is on its way; without it, that goes on saying what it does. */
  readonly submittingLabel?: string;
  /** Stands in place of the right answer after a wrong one, so that the child can still find it. */
  readonly hint?: ReactNode;
  /** Where a right answer leads, when that isn't the next exercise of the page. */
  readonly onward?: Step | undefined;
  /** Another try, when that is more than to answer this question again; null for none after a right answer. */
  readonly again?: Step | null;
  /** Below something that has a card already: a recording, a text. */
  readonly embedded?: boolean;
  /** Stands below the verdict, once there is one. */
  readonly afterVerdict?: ReactNode;
  /** The part in which the child puts the answer together. */
  readonly children: ReactNode;
}

/** The frame of every exercise: what is asked, the answer, and what the service says of it. */
export function ExerciseCard({
  number,
  question,
  submission,
  readAnswer,
  prompt,
  board,
  spoken = [],
  title,
  scored = false,
  testIds,
  submittingLabel,
  hint,
  onward,
  again,
  embedded = false,
  afterVerdict,
  children,
}: ExerciseCardProps) {
  const onwardFrom = useContext(OnwardContext);
  const { practice } = useText();
  const { submitting, result, notice } = useStore(submission.state);
  const Frame = embedded ? 'section' : Card;
  const answer = useRef<HTMLDivElement>(null);
  const end = useRef<HTMLDivElement>(null);
  const marksMistakes = Boolean(result && !result.correct && hint);
  useShownAfter(submitting, marksMistakes ? answer : end);
  const submitTestId = testIds?.submit ?? `exercise-submit-${question.id}`;
  const next = result?.correct ? (onward ?? onwardFrom(question.id)) : null;
  const onceMore = again ?? { label: practice.practiseAgain, icon: 'replay', go: () => submission.startAgain() };
  const startAgain = ({ currentTarget: pressed }: MouseEvent) => {
    onceMore.go();
    // A button that has the focus is disabled until there is a new answer, so that moves up to where the answer is given.
    if (submission.ready || document.activeElement !== pressed) return;
    answer.current?.querySelector<HTMLElement>('input, button')?.focus({ preventScroll: true });
  };
  const step = next ?? (result && onceMore);
  return (
    <Frame
      className={classes(styles.card, board !== undefined && styles.withBoard)}
      data-exercise={question.id}
      data-testid={testIds?.card ?? question.id}
    >
      <div className={styles.head}>
        <span className={classes(styles.number, result?.correct && styles.passed)} aria-hidden>
          {result?.correct ? <Icon name="star" size={22} selected /> : number}
        </span>
        <h2 className={styles.instruction}>
          <span className={styles.title} data-testid={testIds?.number}>
            {title ?? practice.question({ number })}
          </span>
          <SpokenOnly>: </SpokenOnly>
          {question.instruction}
        </h2>
        <ReadAloudButton texts={[question.instruction, question.prompt, ...spoken]} />
      </div>
      {board && <div className={styles.board}>{board}</div>}
      {prompt}
      <div ref={answer} className={styles.answer}>
        {children}
        <div ref={end} className={styles.end}>
          <Verdict result={result} notice={notice} readAnswer={readAnswer} hint={hint} />
          {result && scored && (
            <strong data-testid={testIds?.score}>
              {practice.score({ score: Math.floor(result.score), max: Math.floor(result.maxScore) })}
            </strong>
          )}
          {result && afterVerdict}
          {/* One button for all of it, so that it keeps the focus. */}
          <Button
            {...lookOf(step, next !== null)}
            wide
            busy={submitting}
            disabled={!step && !submission.ready}
            data-testid={next && again !== null ? undefined : submitTestId}
            onKeyDown={(event) => event.repeat && event.key === 'Enter' && event.preventDefault()}
            onClick={next ? next.go : result ? startAgain : () => void submission.submit()}
          >
            {step?.label ?? ((submitting && submittingLabel) || practice.submitAnswer)}
          </Button>
          {next && again !== null && (
            <Button kind="text" tone="secondary" icon={onceMore.icon} data-testid={submitTestId} onClick={startAgain}>
              {onceMore.label}
            </Button>
          )}
        </div>
      </div>
    </Frame>
  );
}

/** What is next stands out, not what can be done again. */
function lookOf(step: Step | null, leadsOn: boolean): Partial<ButtonProps> {
  if (!step) return { size: 'child', icon: 'check', className: styles.submit };
  return leadsOn ? { size: 'child', icon: step.icon } : { kind: 'tonal', tone: 'secondary', icon: step.icon };
}

/** The verdict stands below the answer, on small screens out of sight. Marked mistakes come into view together with it. */
function useShownAfter(submitting: boolean, place: RefObject<HTMLElement | null>): void {
  const before = useRef(submitting);
  useEffect(() => {
    if (before.current && !submitting) place.current?.scrollIntoView({ block: 'nearest', behavior: smoothly() });
    before.current = submitting;
  }, [submitting, place]);
}
