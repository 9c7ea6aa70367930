/*
 * Shows the pieces of a sentence as a column of rows and turns taps, drags and arrow keys into a
 * new order. Each of these goes through submission.edit with a result from tapPiece or
 * reorderOrderingAnswer, so the view keeps no order of its own. What is drawn comes from the
 * stored answer, except after a wrong result, when the pieces count as untapped.
 */
import type { KeyboardEvent } from 'react';
import { textsOf } from '../../l10n/use-text';
import { Icon } from '../../ui/icon';
import { useStore } from '../../ui/use-store';
import { ExerciseAnswer, ExerciseCard } from '../exercise-card';
import { ExercisePromptView } from '../exercise-prompt-view';
import { FingerHint } from '../finger-hint';
import { textsOfTiles } from '../tiles/arrangement';
import { useTiles } from '../tiles/use-tiles';
import { useSubmission } from '../use-submission';
import { reorderOrderingAnswer, ordering, tapPiece } from './answer';
import type { OrderingQuestion } from './content';
import styles from './ordering-question.module.css';

const { useText } = textsOf('practice');

/** The piece that comes first may hide its capital. */
const sentenceOf = (pieces: readonly string[] | null): string | null =>
  pieces?.join(' ').replace(/^./, (first) => first.toUpperCase()) ?? null;

interface OrderingQuestionViewProps {
  readonly number: number;
  readonly question: OrderingQuestion;
  /** Lets a finger show what to do, until a piece was tapped. */
  readonly showHow: boolean;
}

/** Pieces of a sentence to be put in their order: by taps one after the other, by dragging, or with the arrow keys. */
export function OrderingQuestionView({ number, question, showHow }: OrderingQuestionViewProps) {
  const { practice } = useText();
  const { id, options } = question;
  // ordering supplies the start, what is sent and how a sent answer is restored. The start has all
  // pieces in the row and none tapped.
  const [answer, submission] = useSubmission(id, () => ordering(options));
  const { submitting, result } = useStore(submission.state);
  // The pieces of a wrong sentence stay as they are, and are tapped anew.
  const order = result?.correct === false ? { ...answer, tapped: 0 } : answer;
  // Starts from order and not from answer, as the taps do. After a wrong C A D B, all tapped,
  // order has 0 tapped, so a tap on A puts it first with 1 tapped. With the 4 of the stored
  // answer, the same tap would take A back instead.
  const move = (piece: string, place: number) => submission.edit(() => reorderOrderingAnswer(order, piece, place));
  // A dropped piece goes the same way as one moved by key. Its place is made a number first,
  // because reorderOrderingAnswer compares and clamps it.
  const { area, glide } = useTiles((piece, place) => move(piece, Number(place)));
  const onArrow = (event: KeyboardEvent, piece: string, place: number) => {
    const way = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    // Other keys leave before preventDefault, so Tab still moves on and Enter and Space still
    // press the button.
    if (way === undefined) return;
    // Without this an arrow key would also scroll the page.
    event.preventDefault();
    // The sum may lie outside the row, because reorderOrderingAnswer clamps it: up from place 0
    // asks for -1 and stays at 0, and down from the last of four asks for 4 and stays at 3.
    glide(() => move(piece, place + way));
  };
  // Rows have the piece as their key and not the place, so a piece that moves keeps its own
  // button. While an answer is being submitted the buttons are marked with aria-disabled, which
  // unlike disabled lets them keep the focus, and the handles lose their data-grip. The finger
  // goes away with the first tap or any result.
  return (
    <ExerciseCard
      number={number}
      question={question}
      submission={submission}
      title={practice.questionWithLabel({ number, label: practice.dragToReorder })}
      spoken={options.map(({ text }) => text)}
    >
      <ExercisePromptView question={question} />
      <ExerciseAnswer
        submission={submission}
        submitTestId={`exercise-submit-${id}`}
        readAnswer={(answer) => sentenceOf(textsOfTiles(options, answer))}
      >
        <div {...area} className={styles.area}>
          <ol className={styles.rows} aria-label={practice.dragToReorder}>
            {order.pieces.map((piece, index) => (
              <li key={piece} data-place={index} data-tile={piece} className={styles.row} data-tapped={index < order.tapped}>
                <button
                  type="button"
                  lang="en"
                  className={styles.piece}
                  aria-pressed={index < order.tapped}
                  aria-disabled={submitting || undefined}
                  data-testid={`exercise-option-${piece}`}
                  onClick={() => glide(() => submission.edit(() => tapPiece(order, piece)))}
                  onKeyDown={(event) => onArrow(event, piece, index)}
                >
                  <span className={styles.number}>{index + 1}</span>
                  {options.find((option) => option.id === piece)?.text}
                </button>
                <span className={styles.handle} data-grip={submitting ? undefined : ''}>
                  <Icon name="grip" size={24} />
                </span>
              </li>
            ))}
          </ol>
          {showHow && !result && order.tapped === 0 && <FingerHint way="down" />}
        </div>
      </ExerciseAnswer>
    </ExerciseCard>
  );
}
