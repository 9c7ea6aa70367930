import { memo } from 'react';
import type { ClipSound } from '../audio/clip-player';
import type { Observable } from '../base/store';
import { textsOf } from '../l10n/use-text';
import { classes } from '../ui/classes';
import { Icon, type IconName } from '../ui/icon';
import { Spinner } from '../ui/spinner';
import { useStore } from '../ui/use-store';
import { isPlayableSentence } from './playable-sentences';
import type { ReaderPage, ReaderSentence } from './reader-model';
import type { ReaderWord } from './reader-words';
import styles from './sentence-row.module.css';
import { ReaderSentenceText } from './sentence-text';

const { useText } = textsOf('reader');

/** What of the text is shown. */
export interface ReaderDisplay {
  readonly english: boolean;
  readonly translation: boolean;
  readonly hints: boolean;
}

/** What each sentence needs of the open book. */
export interface SentenceTools {
  /** The sentence that was asked for last, by its id, and how far it has come. */
  readonly sound: Observable<ClipSound | null>;
  readonly display: ReaderDisplay;
  readonly locale: string;
  readonly onPlay: (page: ReaderPage, sentence: ReaderSentence) => void;
  readonly onWord: (sentence: ReaderSentence, word: ReaderWord) => void;
}

interface ReaderTimedSegmentRowProps extends SentenceTools {
  readonly page: ReaderPage;
  readonly sentence: ReaderSentence;
  /** It stands alone, and is lit also while it is silent. */
  readonly focused?: boolean;
  /** What the round sign at its side shows. */
  readonly icon?: IconName;
}

/** One sentence with its sound. A finger may land anywhere on it. */
export const ReaderTimedSegmentRow = memo(function ReaderTimedSegmentRow({
  page,
  sentence,
  focused = false,
  sound,
  display,
  locale,
  icon = 'sound',
  onPlay,
  onWord,
}: ReaderTimedSegmentRowProps) {
  const text = useText();
  const audible = isPlayableSentence(page, sentence);
  const { sentenceId, translation } = sentence;
  const heard = useStore(sound, (last) => last?.id === sentenceId && last.sound);
  const highlighted = focused || heard === 'playing';
  return (
    // The button inside does the same for the keyboard and for screen readers.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions
    <div
      className={classes(styles.row, audible && styles.audible)}
      data-testid={`sentence-${sentenceId}`}
      data-sentence={sentenceId}
      data-sounding={highlighted || undefined}
      onClick={audible ? () => onPlay(page, sentence) : undefined}
    >
      {audible && (
        <button
          type="button"
          className={styles.play}
          title={text.reader.readSentenceAloud}
          // oxlint-disable-next-line jsx-a11y/role-supports-aria-props -- younger than the rule
          aria-description={display.english ? sentence.displayText : undefined}
          data-testid={`sentence-audio-button-${sentenceId}`}
        >
          {heard === 'loading' ? (
            <Spinner size={22} />
          ) : (
            <Icon name={icon} size={22} selected={highlighted} data-testid={`sentence-audio-icon-${sentenceId}`} />
          )}
        </button>
      )}
      <div className={styles.text}>
        {display.english && (
          <p className={styles.english}>
            <ReaderSentenceText
              sentence={sentence}
              hints={display.hints}
              locale={locale}
              onWord={(word) => onWord(sentence, word)}
            />
          </p>
        )}
        {display.translation && translation && (
          <p className={styles.translation} lang={locale}>
            {translation}
          </p>
        )}
        {!display.english && !display.translation && (
          <p className={styles.hidden} data-testid={`sentence-hidden-placeholder-${sentenceId}`}>
            {text.reader.textHidden}
          </p>
        )}
      </div>
    </div>
  );
});
