import { useEffect, useRef } from 'react';
import { textsOf } from '../l10n/use-text';
import type { DestinationLook } from '../lessons/section-look';
import { Button } from '../ui/button';
import { takeFocus } from '../ui/keep-focus';
import { Notice } from '../ui/notice';
import { PageBoundary } from '../ui/page-boundary';
import { smoothly } from '../ui/smoothly';
import { LoadingView } from '../ui/spinner';
import { useStore } from '../ui/use-store';
import { BadgeSummary } from './badge-summary';
import { useCurrentBook } from './current-book';
import type { OpenExercise } from './exercise-kind';
import styles from './exercise-page.module.css';
import { OnwardContext, type Step } from './onward';

const { useText } = textsOf('practice');

interface ExercisePageProps {
  readonly exercise: OpenExercise;
  /** Leads to the next part of the book, and from the last part to the other books. */
  readonly onward: Step;
  readonly look: DestinationLook;
}

/** The place of one kind of exercise in its book. It can be played without what was answered earlier, and says so. */
export function ExercisePage({ exercise, onward, look }: ExercisePageProps) {
  const { practice } = useText();
  const { exercises, voice } = useCurrentBook();
  const { exerciseIds } = exercise;
  const place = useRef<HTMLDivElement>(null);
  const { content, failure } = useStore(exercises.history.state);
  const FailureNotice = content === null ? ExerciseNoticeBanner : ModuleBadgeRefreshNotice;
  useEffect(() => () => voice.silence(), [voice]);
  if (content === null && failure === null) return <LoadingView />;
  const onwardFrom = (exerciseId: string): Step => {
    const later = exerciseIds.slice(exerciseIds.indexOf(exerciseId) + 1);
    const next =
      later.find((id) => !exercises.lastAnswer(id)?.result.correct) ??
      // What was passed over still counts for the badge. What was answered wrongly doesn't come again by itself.
      exerciseIds.find((id) => id !== exerciseId && !exercises.lastAnswer(id));
    if (next === undefined) return onward;
    return { label: practice.nextQuestion, icon: 'next', go: () => showExercise(place.current, next) };
  };
  return (
    <>
      {failure !== null && <FailureNotice />}
      {/* A story to be typed says all of it itself, and needs the room for a phone's keyboard. */}
      {exercise.kind.module !== 'ORIGINAL_TYPING' && <BadgeSummary kind={exercise.kind} look={look} />}
      <div ref={place} className={styles.exercises}>
        <OnwardContext value={onwardFrom}>
          <PageBoundary within>{exercise.draw()}</PageBoundary>
        </OnwardContext>
      </div>
    </>
  );
}

function showExercise(place: HTMLElement | null, exerciseId: string): void {
  const exercise = place?.querySelector<HTMLElement>(`[data-exercise="${CSS.escape(exerciseId)}"]`);
  // The first question about a recording or a text comes into view together with it.
  const shown = exercise?.matches('section:first-of-type') ? exercise.parentElement : exercise;
  shown?.scrollIntoView({ behavior: smoothly() });
  takeFocus(exercise?.querySelector('h2'));
}

/** Says that the earlier answers couldn't be loaded. */
function ExerciseNoticeBanner() {
  const { practice, shell } = useText();
  return (
    <div data-testid="exercise-attempt-history-error">
      <Notice tone="sun" action={<RetryButton>{shell.retry}</RetryButton>}>
        <strong>{practice.loadResultsFailed}</strong>
        <br />
        {practice.loadResultsFailedNote}
      </Notice>
    </div>
  );
}

/** Says that only the badges couldn't be brought up to date after an answer. */
function ModuleBadgeRefreshNotice() {
  const { history } = useCurrentBook().exercises;
  const { practice } = useText();
  const loading = useStore(history.state, (state) => state.loading);
  const label = loading ? practice.syncing : practice.retryBadgeSync;
  return (
    <Notice tone="sun" action={<RetryButton>{label}</RetryButton>}>
      {practice.badgeSyncFailed}
    </Notice>
  );
}

function RetryButton({ children }: { readonly children: string }) {
  const { history } = useCurrentBook().exercises;
  const loading = useStore(history.state, (state) => state.loading);
  return (
    <Button kind="text" size="small" busy={loading} onClick={() => void history.load()}>
      {children}
    </Button>
  );
}
