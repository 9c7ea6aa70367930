import { AudioPlayButton } from '../../audio/audio-play-button';
import { textsOf } from '../../l10n/use-text';
import { Button } from '../../ui/button';
import { LetterTile } from '../../ui/letter-tile';
import { useCurrentBook } from '../current-book';
import { FingerHint } from '../finger-hint';
import type { Places } from './answer';
import type { PhoneticQuestion } from './content';
import styles from './sound-bank.module.css';

const { useText } = textsOf('practice');

interface SoundBankProps {
  readonly question: PhoneticQuestion;
  readonly places: Places;
  /** Lets a finger show what to do, and says it. */
  readonly showHow: boolean;
  readonly onTake: (sound: string) => void;
  readonly onClear: () => void;
}

/** Sounds to choose from, each with its recording. */
export function SoundBank({ question: { sounds }, places, showHow, onTake, onClear }: SoundBankProps) {
  const { voice } = useCurrentBook();
  const { phonetics, spelling } = useText();
  const isEmpty = places.every((place) => place === null);
  return (
    <div className={styles.bank} data-place="bank" data-testid="phonetic-candidate-bank">
      {showHow && <p className={styles.note}>{phonetics.bankNote}</p>}
      <ul className={styles.sounds}>
        {sounds.map(({ id, text, audio }) => {
          const free = !places.includes(id);
          const label = phonetics.britishPhonemeSpoken({ phoneme: text });
          return (
            <li key={id} className={styles.sound}>
              <LetterTile
                state={free ? 'free' : 'used'}
                aria-label={label}
                onClick={() => onTake(id)}
                {...(free ? { 'data-tile': id, 'data-grip': '', 'data-testid': `phonetic-candidate-${id}` } : {})}
              >
                {text}
              </LetterTile>
              {audio && <AudioPlayButton voice={voice} audio={audio} label={label} data-testid={`phoneme-audio-${id}`} />}
            </li>
          );
        })}
      </ul>
      {showHow && isEmpty && <FingerHint way="across" />}
      <Button kind="text" size="small" disabled={isEmpty} onClick={onClear}>
        {spelling.clear}
      </Button>
    </div>
  );
}
