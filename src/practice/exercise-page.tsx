import { textsOf } from '../l10n/use-text';
import { LoadingView } from '../ui/spinner';
import { NoticeStrip } from '../ui/notice-strip';
import { useStore } from '../ui/use-store';
import { BadgeSummary } from './badge-summary';
import type { ExerciseTools, OpenExercise } from './exercise-kind';

const { useText } = textsOf('practice');

interface ExercisePageProps {
  readonly exercise: OpenExercise;
  readonly tools: ExerciseTools;
}

/** The place of one kind of exercise in its book. It can be played without what was answered earlier, and says so. */
export function ExercisePage({ exercise, tools }: ExercisePageProps) {
  const { practice } = useText();
  const { history } = tools.exercises;
  const { content, failure, loading } = useStore(history.state);
  if (content === null && failure === null) return <LoadingView />;
  // With content, only the news after an answer didn't come.
  const message = content === null ? practice.loadResultsFailed : practice.badgeSyncFailed;
  return (
    <>
      {failure !== null && <NoticeStrip messages={[message]} busy={loading} onRetry={() => void history.load()} />}
      <BadgeSummary exercises={tools.exercises} kind={exercise.kind} />
      {exercise.draw(tools)}
    </>
  );
}
