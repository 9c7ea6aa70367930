import { useEffect } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Notice } from '../ui/notice';
import { LoadingView } from '../ui/spinner';
import { useStore } from '../ui/use-store';
import { BadgeSummary } from './badge-summary';
import type { BookExercises } from './book-exercises';
import type { ExerciseTools, OpenExercise } from './exercise-kind';

const { useText } = textsOf('practice');

interface ExercisePageProps {
  readonly exercise: OpenExercise;
  readonly tools: ExerciseTools;
}

/** The place of one kind of exercise in its book. It can be played without what was answered earlier, and says so. */
export function ExercisePage({ exercise, tools }: ExercisePageProps) {
  const { exercises, voice } = tools;
  const { content, failure } = useStore(exercises.history.state);
  useEffect(() => () => voice.silence(), [voice]);
  if (content === null && failure === null) return <LoadingView />;
  return (
    <>
      {failure !== null && <HistoryNotice history={exercises.history} />}
      <BadgeSummary exercises={exercises} kind={exercise.kind} />
      {exercise.draw(tools)}
    </>
  );
}

/** Either nobody knows what was answered earlier, or only the news after an answer didn't come. */
function HistoryNotice({ history }: Pick<BookExercises, 'history'>) {
  const { practice, shell } = useText();
  const { content, loading } = useStore(history.state);
  const known = content !== null;
  return (
    <div data-testid={known ? undefined : 'exercise-attempt-history-error'}>
      <Notice
        tone="sun"
        action={
          <Button kind="text" size="small" busy={loading} onClick={() => void history.load()}>
            {known ? practice.retryBadgeSync : shell.retry}
          </Button>
        }
      >
        {known ? (
          practice.badgeSyncFailed
        ) : (
          <>
            <strong>{practice.loadResultsFailed}</strong>
            <br />
            {practice.loadResultsFailedNote}
          </>
        )}
      </Notice>
    </div>
  );
}
