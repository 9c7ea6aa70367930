import { useEffect } from 'react';
import type { AudioTapEvent } from '../audio/audio-activity';
import { AudioPlayButton } from '../audio/audio-play-button';
import type { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { phoneticAudioSourceId, shownPhonetics, type DictionaryPhonetic } from './dictionary-entry';
import styles from './phonetics-row.module.css';

const { useText } = textsOf('learning');

interface DictionaryPhoneticsRowProps {
  readonly word: string;
  readonly phonetics: readonly DictionaryPhonetic[];
  readonly voice: LearningVoice;
  /** Tells its recordings from those of other entries. */
  readonly owner: string;
  /** Sent to the service when a recording is played. */
  readonly tapEvent?: AudioTapEvent | null;
  /** `child` where hearing the word is the main thing to do. */
  readonly size: 'normal' | 'child';
}

/** How a word sounds, to hear and to read. A recording stops when its entry leaves the page. */
export function DictionaryPhoneticsRow({ word, phonetics, voice, owner, tapEvent = null, size }: DictionaryPhoneticsRowProps) {
  const text = useText();
  const shown = shownPhonetics(phonetics);
  useEffect(
    () => () => {
      if (voice.pressed.get()?.id.startsWith(`${owner}:phonetic:`)) voice.silence();
    },
    [voice, owner],
  );
  if (shown.length === 0) return null;
  return (
    <div className={styles.row}>
      {shown.map((phonetic) => {
        const accent = phonetic.accent.trim().toUpperCase() || 'IPA';
        const id = phoneticAudioSourceId(owner, phonetic);
        const signs = phonetic.ipa
          .trim()
          .replace(/^\/+|\/+$/g, '')
          .trim();
        const name = { UK: text.hub.uk, US: text.hub.us }[accent] ?? accent;
        const testId = `dictionary-phonetic-${accent.toLowerCase()}`;
        return (
          <span key={id} className={styles.phonetic}>
            {phonetic.audioUrl ? (
              <AudioPlayButton
                voice={voice}
                audio={{ id, address: () => Promise.resolve(phonetic.audioUrl), assetPath: null, tapEvent }}
                label={text.hub.pronunciationOf({ item: shown.length > 1 ? `${word} (${name})` : word })}
                size={size}
                data-testid={testId}
              />
            ) : (
              <Icon name="mute" size={18} className={styles.silent} data-testid={testId} />
            )}
            <span className="phonetic">
              {name}
              {signs && ` /${signs}/`}
            </span>
          </span>
        );
      })}
    </div>
  );
}
