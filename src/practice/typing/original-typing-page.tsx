import { useContext, useEffect, useState } from 'react';
import { useStore } from '../../ui/use-store';
import { useCurrentBook } from '../current-book';
import type { ExercisePageProps } from '../exercise-kind';
import { OnwardContext } from '../onward';
import { useSubmission } from '../use-submission';
import { typing, untypedIn } from './answer';
import type { OriginalTypingExercise } from './content';
import { TypingRound } from './round';
import { TypingDesk } from './typing-desk';
import { TypingIntro, TypingPausedOverlay } from './typing-intro';
import { TypingMetricsHeader } from './typing-metrics-header';
import { TypingResult } from './typing-result';

/** The story, to be typed sentence by sentence. */
export function OriginalTypingPage({ content }: ExercisePageProps<OriginalTypingExercise>) {
  const { keySounds: sounds, lifecycle } = useCurrentBook();
  const onwardFrom = useContext(OnwardContext);
  const { sentences } = content;
  const [{ texts }, submission] = useSubmission(content.id, () => typing(sentences));
  const [round] = useState(() => new TypingRound({ sentences, submission, sounds, lifecycle }));
  useEffect(() => round.follow(), [round]);
  const result = useStore(submission.state, (state) => state.result);
  const isSending = useStore(submission.state, ({ submitting }) => submitting);
  const isOpen = useStore(round.state, ({ open }) => open);
  // Called in the press itself, because phones allow sound and the keyboard only then.
  const open = () => {
    sounds.wake();
    round.open();
  };
  const isNew = untypedIn(texts) === sentences.length;
  if (!result && !isOpen && isNew) return <TypingIntro story={content} onStart={open} />;
  return (
    <>
      <TypingMetricsHeader story={content} round={round} isOver={result !== null} isSending={isSending} />
      {result && (
        <TypingResult
          story={content}
          texts={texts}
          result={result}
          onAgain={() => round.startAgain()}
          onward={onwardFrom(content.id)}
        />
      )}
      {!result && !isOpen && <TypingPausedOverlay onResume={open} />}
      {!result && isOpen && <TypingDesk story={content} round={round} submission={submission} />}
    </>
  );
}
