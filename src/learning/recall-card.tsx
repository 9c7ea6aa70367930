import { AudioPlayButton } from '../audio/audio-play-button';
import { textsOf } from '../l10n/use-text';
import { LearningExampleRow } from '../lessons/example-row';
import { headwordOrPlaceholder } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import type { RecallExample } from '../lessons/recall-examples';
import { SpokenRow } from '../lessons/spoken-row';
import { useCurrentBook } from '../practice/current-book';
import { IconButton } from '../ui/button';
import { Card } from '../ui/card';
import { Icon } from '../ui/icon';
import styles from './recall-card.module.css';
import { TappableItemLine } from './tappable-item-line';
import { headwordTap } from './word-taps';

const { useText } = textsOf('learning');

interface RecallCardProps {
  readonly example: RecallExample;
  /** Its place among all examples, from 1. */
  readonly position: number;
  readonly total: number;
  /** Whether it was played to its end: only then the answer may be seen. */
  readonly heard: boolean;
  readonly revealed: boolean;
  readonly onHeard: () => void;
  readonly onReveal: () => void;
  readonly openItemSheet: (item: LearningItem) => void;
}

/** A sentence to listen to first, and to read when a child has guessed what it says. */
export function RecallCard({ example, position, total, heard, revealed, onHeard, onReveal, openItemSheet }: RecallCardProps) {
  const { voice, locale, lookUpWord } = useCurrentBook();
  const text = useText();
  const { item, audio, kind, sentence } = example;
  const headword = headwordOrPlaceholder(item, text);
  const label = { storyOriginal: text.hub.storyText, storyExample: text.hub.storyExamples, extension: text.hub.extraExample }[
    kind
  ];
  return (
    <Card className={styles.card} data-testid={`learning-example-recall-card-${audio.id}`}>
      <SpokenRow voice={voice} audio={audio} onHeard={onHeard} className={styles.controls}>
        <AudioPlayButton
          voice={voice}
          audio={audio}
          label={text.hub.exampleNumber({ number: position })}
          size="child"
          heard={heard}
          onHeard={onHeard}
          data-testid={`learning-example-recall-audio-${audio.id}`}
        />
        <span className={styles.label}>
          {heard ? text.hub.listenAgain : text.hub.playExample}
          <span className={styles.position}>
            {heard && <Icon name="check" size={16} className={styles.tick} />}
            <span>
              {position} / {total}
            </span>
          </span>
        </span>
        <IconButton
          icon={revealed ? 'eye-off' : 'eye'}
          label={revealed ? text.hub.hideAnswersAgain : text.hub.showAnswer}
          kind="tonal"
          size="child"
          disabled={!heard}
          className={heard ? styles.ready : undefined}
          onClick={onReveal}
          data-testid={`learning-example-recall-reveal-${audio.id}`}
        />
      </SpokenRow>
      {revealed && (
        <div className={styles.answer}>
          <h2 className={styles.word} lang="en">
            <TappableItemLine
              onTap={headwordTap(item, { openItemSheet, lookUpWord })}
              data-testid={`learning-item-lookup-${item.id}`}
            >
              {headword}
            </TappableItemLine>
          </h2>
          {item.meaning !== null && <p lang={locale}>{item.meaning}</p>}
          <LearningExampleRow
            sentence={{ ...sentence, audio: null }}
            highlightWord={item.code === 'WORD' ? (kind === 'extension' ? headword : (item.formInStory ?? headword)) : null}
            label={label}
            testId={`learning-recall-example-${audio.id}`}
            locale={locale}
            lookUpWord={lookUpWord}
          />
        </div>
      )}
    </Card>
  );
}
