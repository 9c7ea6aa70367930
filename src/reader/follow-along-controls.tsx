import { useRef } from 'react';
import type { Texts } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import { Announcement } from '../ui/announcement';
import { BadgeCountChip } from '../ui/badge';
import { Button } from '../ui/button';
import { useLowWindow } from '../ui/screen';
import type { FollowAlongState } from './follow-along';
import styles from './follow-along-controls.module.css';

const { useText } = textsOf('reader');

export interface FollowAlongControlsProps {
  readonly state: FollowAlongState;
  readonly playableCount: number;
  readonly onStart: () => void;
  readonly onPause: () => void;
  readonly onEnd: () => void;
}

function primaryLabel({ session, sentence }: FollowAlongState, text: Texts<'reader'>): string {
  switch (session) {
    case 'playing':
    case 'waiting':
      return text.reader.pause;
    case 'paused':
      return text.reader.resume;
    case 'completed':
      return text.reader.readAgain;
    case 'inactive':
      return sentence ? text.reader.continueReading : text.reader.readAlong;
  }
}

export function FollowAlongControls({ state, playableCount, onStart, onPause, onEnd }: FollowAlongControlsProps) {
  const text = useText();
  const primary = useRef<HTMLButtonElement>(null);
  const { session } = state;
  const running = session === 'playing' || session === 'waiting';
  const end = (running || session === 'paused') && (
    <Button
      kind="outlined"
      size="small"
      onClick={() => {
        // This button goes away, and the focus must not go with it.
        primary.current?.focus({ preventScroll: true });
        onEnd();
      }}
      data-testid="reader-follow-along-end"
    >
      {text.reader.end}
    </Button>
  );
  // In low windows the bar ends at the edge of the screen: what stands there stays under the finger.
  const low = useLowWindow();
  return (
    <div className={styles.controls} data-testid="reader-follow-along-controls">
      {low && end}
      <Button
        ref={primary}
        size="small"
        icon={running ? 'pause' : 'play'}
        disabled={playableCount === 0}
        onClick={running ? onPause : onStart}
        data-testid="reader-follow-along-primary"
      >
        {primaryLabel(state, text)}
      </Button>
      {!low && end}
    </div>
  );
}

/** Where the session stands and how many rounds are done; nothing before the first one. */
export function FollowAlongStatusLine({ state, playableCount }: Pick<FollowAlongControlsProps, 'state' | 'playableCount'>) {
  const text = useText();
  const { session, sentence, completedRounds } = state;
  const rounds = completedRounds ?? 0;
  if (session === 'inactive' && rounds < 1) return null;
  const label = {
    inactive: text.reader.storyReadAlong,
    playing: text.reader.listenFirst,
    waiting: text.reader.yourTurn,
    paused: text.reader.paused,
    completed: text.reader.readAlongComplete,
  }[session];
  return (
    <div className={styles.status}>
      <span className={styles.label} data-testid="reader-follow-along-status">
        {sentence ? text.reader.sentenceOfTotal({ label, current: sentence.index + 1, total: playableCount }) : label}
      </span>
      {/* A screen reader mustn't speak over the story. */}
      <Announcement>{session !== 'playing' && label}</Announcement>
      {rounds > 0 && (
        <span className={styles.rounds} data-testid="reader-follow-along-rounds">
          <BadgeCountChip count={rounds} label={text.reader.storyReadAlongRounds({ count: rounds })} />
        </span>
      )}
    </div>
  );
}
