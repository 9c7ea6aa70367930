import { textsOf } from '../l10n/use-text';
import { IconButton, Tip } from '../ui/button';
import { useStore } from '../ui/use-store';
import styles from './audio-play-button.module.css';
import type { ClipSound } from './clip-player';
import type { LearningAudioRef, LearningVoice } from './learning-voice';

const { useText } = textsOf('reader');

/** Whether this recording is heard, about to be, or neither. */
export function useSound(voice: LearningVoice, audio: LearningAudioRef): ClipSound['sound'] {
  return useStore(voice.pressed, (pressed) => (pressed?.id === audio.id ? pressed.sound : 'silent'));
}

interface AudioPlayButtonProps {
  readonly voice: LearningVoice;
  readonly audio: LearningAudioRef;
  /** Names the recording: read aloud, and shown to a resting pointer. */
  readonly label: string;
  /** `child` for the one thing to hear on a card. */
  readonly size?: 'normal' | 'child';
  /** The child has heard it once, so it is drawn less strongly than the others. */
  readonly heard?: boolean;
  /** The recording has come to its end. */
  readonly onHeard?: (() => void) | undefined;
  readonly 'data-testid': string;
}

export function AudioPlayButton({ voice, audio, label, size = 'normal', heard = false, onHeard, ...rest }: AudioPlayButtonProps) {
  const text = useText();
  const sound = useSound(voice, audio);
  const loud = size === 'child' && !heard;
  const playing = sound === 'playing' || sound === 'starting';
  const name = text.reader.playItem({ item: label });
  return (
    <IconButton
      {...rest}
      icon={playing ? 'pause' : 'sound'}
      // It stays: readers would say another one over the recording.
      label={name}
      kind={loud ? 'filled' : 'tonal'}
      size={size}
      className={loud ? undefined : styles.quiet}
      busy={sound === 'loading'}
      onClick={() => voice.press(audio, onHeard)}
    >
      <Tip>{playing ? text.reader.pauseItem({ item: label }) : name}</Tip>
    </IconButton>
  );
}
