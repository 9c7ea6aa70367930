import { AudioPlayButton } from '../audio/audio-play-button';
import type { LearningVoice } from '../audio/learning-voice';
import { TappableSentenceText } from '../ui/tappable-text';
import { unquoteForComparison } from '../words/shown-translation';
import styles from './example-row.module.css';
import type { LearningSentence } from './learning-items';
import { SpokenRow } from './spoken-row';
import type { WordLookup } from './word-lookup';

interface LearningExampleRowProps {
  readonly sentence: LearningSentence;
  /** Emphasized if the sentence has no marked parts of its own. */
  readonly highlightWord?: string | null | undefined;
  /** Without it the sentence is only read. */
  readonly voice?: LearningVoice;
  /** Names the sentence for screen readers. */
  readonly label: string;
  readonly testId: string;
  readonly audioTestId?: string;
  /** The language of the translation. */
  readonly locale: string;
  /** Makes words a way into the dictionary. */
  readonly lookUpWord?: (lookup: WordLookup) => void;
}

/** An English sentence with its translation. A finger may land anywhere on it to hear it. */
export function LearningExampleRow({
  sentence,
  highlightWord,
  voice,
  label,
  testId,
  audioTestId = testId,
  locale,
  lookUpWord,
}: LearningExampleRowProps) {
  const { text, segments, audio, lookupWords } = sentence;
  const ofStory = lookupWords !== null;
  // The story itself is simple English: nothing explains it better to a child who chose English.
  const translation =
    ofStory && text !== null && locale === 'en' ? null : unquoteForComparison(text, sentence.translation, locale);
  const lookUp = (word: string, readerWordId?: string) =>
    lookUpWord?.({
      word,
      sentence: text ?? '',
      translation: translation ?? '',
      ...(readerWordId === undefined ? {} : { readerWordId }),
    });
  const content = (
    <div className={styles.texts}>
      {text !== null && (
        <p className={styles.english} data-testid={testId}>
          <TappableSentenceText
            text={text}
            segments={segments}
            highlightWord={highlightWord ?? null}
            tokens={lookupWords}
            {...(lookUpWord && (ofStory ? { onToken: lookUp } : { onWord: lookUp }))}
          />
        </p>
      )}
      {translation !== null && (
        <p className={styles.translation} lang={locale}>
          {translation}
        </p>
      )}
    </div>
  );
  if (!voice || !audio) return <div className={styles.row}>{content}</div>;
  return (
    <SpokenRow voice={voice} audio={audio} className={styles.row}>
      <AudioPlayButton voice={voice} audio={audio} label={label} data-testid={audioTestId} />
      {content}
    </SpokenRow>
  );
}
