import { AudioPlayButton } from '../audio/audio-play-button';
import { textsOf } from '../l10n/use-text';
import { LearningExampleRow } from '../lessons/example-row';
import { headwordOrPlaceholder } from '../lessons/item-texts';
import type { RecallExample } from '../lessons/recall-examples';
import { SpokenRow } from '../lessons/spoken-row';
import { IconButton } from '../ui/button';
import { Card } from '../ui/card';
import { Icon } from '../ui/icon';
import type { LearningTools } from './learning-tools';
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
  readonly tools: LearningTools;
}

/** A sentence to listen to first, and to read when a child has guessed what it says. */
export function RecallCard({ example, position, total, heard, revealed, onHeard, onReveal, tools }: RecallCardProps) {
  const text = useText();
  const { item, audio, kind, sentence } = example;
  const headword = headwordOrPlaceholder(item, text);
  const label = { storyOriginal: text.hub.storyText, storyExample: text.hub.storyExamples, extension: text.hub.extraExample }[
    kind
  ];
  return (
    <Card className={styles.card} data-testid={`learning-example-recall-card-${audio.id}`}>
      <SpokenRow voice={tools.voice} audio={audio} onHeard={onHeard} className={styles.controls}>
        <AudioPlayButton
          voice={tools.voice}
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
            {position} / {total}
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
            <TappableItemLine onTap={headwordTap(item, tools)} data-testid={`learning-item-lookup-${item.id}`}>
              {headword}
            </TappableItemLine>
          </h2>
          {item.meaning !== null && <p lang={tools.locale}>{item.meaning}</p>}
          <LearningExampleRow
            sentence={{ ...sentence, audio: null }}
            highlightWord={item.code === 'WORD' ? (kind === 'extension' ? headword : (item.formInStory ?? headword)) : null}
            label={label}
            testId={`learning-recall-example-${audio.id}`}
            {...tools}
          />
        </div>
      )}
    </Card>
  );
}
