import { memo, useEffect, useReducer, type ReactNode } from 'react';
import { textsOf } from '../../l10n/use-text';
import { IconButton } from '../../ui/button';
import { useStore } from '../../ui/use-store';
import { useCurrentBook } from '../current-book';
import { computeTypingMetrics, untypedIn } from './answer';
import type { OriginalTypingExercise } from './content';
import { formatTypingElapsed } from './elapsed';
import type { TypingRound } from './round';
import styles from './typing-metrics-header.module.css';

const { useText } = textsOf('practice', 'reader');

interface TypingMetricsHeaderProps {
  readonly story: OriginalTypingExercise;
  readonly round: TypingRound;
  readonly isOver: boolean;
  /** While the story is on its way, there is nothing to pause. */
  readonly isSending: boolean;
}

/** How long, how fast and how well, and what stops the clock and the sounds. Looks once a second, not at every key. */
export const TypingMetricsHeader = memo(function TypingMetrics({
  story: { sentences },
  round,
  isOver,
  isSending,
}: TypingMetricsHeaderProps) {
  const { keySounds } = useCurrentBook();
  const { typing, reader, locale } = useText();
  const open = useStore(round.state, (state) => state.open);
  const current = useStore(round.state, (state) => state.current);
  const isLoud = useStore(keySounds.on);
  useEverySecond();
  const { charsPerMinute, accuracy } = computeTypingMetrics(round.counted, sentences, round.typingElapsedMs);
  const shown = isOver ? sentences.length - untypedIn(round.counted) : current + 1;
  return (
    <div className={styles.metrics} data-testid="original-typing-metrics-header">
      <dl className={styles.figures}>
        <MetricValueItem label={typing.time}>{formatTypingElapsed(round.typingElapsedMs)}</MetricValueItem>
        <MetricValueItem label={typing.speed}>
          {charsPerMinute === null ? '—' : typing.charactersPerMinute({ count: Math.round(charsPerMinute) })}
        </MetricValueItem>
        <MetricValueItem label={typing.accuracy}>{accuracy?.toLocaleString(locale, { style: 'percent' }) ?? '—'}</MetricValueItem>
        {/* While the child types, the progress stands beside the sentence. */}
        {!open && <MetricValueItem label={typing.progress}>{`${shown}/${sentences.length}`}</MetricValueItem>}
      </dl>
      {!isOver && (
        <div className={styles.switches}>
          {!isSending && (
            <IconButton
              icon={open ? 'pause' : 'play'}
              label={open ? reader.pause : reader.resume}
              data-testid="original-typing-pause-toggle"
              onClick={() => (open ? round.pause() : round.open())}
            />
          )}
          <IconButton
            icon={isLoud ? 'sound' : 'mute'}
            label={isLoud ? typing.turnOffSounds : typing.turnOnSounds}
            data-testid="original-typing-sound-toggle"
            // The field keeps the focus: the child may be in the middle of a word.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => void keySounds.saveTypingSoundPreference(!isLoud)}
          />
        </div>
      )}
    </div>
  );
});

function MetricValueItem({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}

function useEverySecond(): void {
  const [, look] = useReducer((seconds: number) => seconds + 1, 0);
  useEffect(() => {
    const timer = setInterval(look, 1000);
    return () => clearInterval(timer);
  }, []);
}
