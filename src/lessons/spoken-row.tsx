import type { ReactNode } from 'react';
import { useSound } from '../audio/audio-play-button';
import type { LearningAudioRef, LearningVoice } from '../audio/learning-voice';
import { classes } from '../ui/classes';
import styles from './spoken-row.module.css';

interface SpokenRowProps {
  readonly voice: LearningVoice;
  readonly audio: LearningAudioRef;
  readonly onHeard?: () => void;
  readonly className?: string | undefined;
  /** One of them is a play button, for keyboards and screen readers. */
  readonly children: ReactNode;
  readonly 'data-testid'?: string;
}

/** Something with a sound that a finger starts wherever it lands, and that lights up while it is heard. */
export function SpokenRow({ voice, audio, onHeard, className, children, ...rest }: SpokenRowProps) {
  const sound = useSound(voice, audio);
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      {...rest}
      className={classes(styles.row, className)}
      data-sounding={sound !== 'silent' || undefined}
      onClick={({ target }) => {
        if (target instanceof Element && !target.closest('button')) voice.press(audio, onHeard);
      }}
    >
      {children}
    </div>
  );
}
