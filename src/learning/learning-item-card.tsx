import { memo } from 'react';
import { AudioPlayButton } from '../audio/audio-play-button';
import { textsOf } from '../l10n/use-text';
import { headwordOrPlaceholder } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import { SpokenRow } from '../lessons/spoken-row';
import { useCurrentBook } from '../practice/current-book';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { Pill } from '../ui/pill';
import { LearningItemText } from '../words/learning-item-text';
import type { VocabularyRecallMode } from '../words/recall-mode-control';
import { unquoteForComparison } from '../words/shown-translation';
import { ItemNotes, ItemSentences } from './item-details';
import styles from './learning-item-card.module.css';
import { TappableItemLine } from './tappable-item-line';
import { headwordTap } from './word-taps';
import { WordbookToggleButton } from './wordbook-toggle-button';

const { useText } = textsOf('learning');

interface LearningItemCardProps {
  readonly item: LearningItem;
  readonly recallMode: VocabularyRecallMode;
  readonly revealed: boolean;
  /** Shows what is hidden, or hides it again. */
  readonly onReveal: (id: string) => void;
  readonly openItemSheet: (item: LearningItem) => void;
}

/** A word, phrase, pattern or grammar point, with its sound and its sentences. */
export const LearningItemCard = memo(function LearningItemCard({
  item,
  recallMode,
  revealed,
  onReveal,
  openItemSheet,
}: LearningItemCardProps) {
  const text = useText();
  const reveal = () => onReveal(item.id);
  const testing = recallMode !== 'showAll';
  const hidden = testing && !revealed;
  return (
    <Card className={styles.card} data-testid={`learning-item-card-${item.id}`}>
      <div className={styles.parts}>
        <Head item={item} openItemSheet={openItemSheet} answers={!hidden} tested={recallMode} onReveal={reveal} />
        {(item.code === 'WORD' || (testing && revealed)) && (
          <div className={styles.actions}>
            {item.code === 'WORD' && <WordbookToggleButton item={item} hideWord={hidden && recallMode === 'hideWord'} />}
            {testing && revealed && (
              <Button
                kind="text"
                size="small"
                icon="eye-off"
                className={styles.hide}
                onClick={reveal}
                data-testid={`${item.code === 'PHRASE' ? 'phrase' : 'vocabulary'}-hide-answer-${item.id}`}
              >
                {text.hub.hideAnswersAgain}
              </Button>
            )}
          </div>
        )}
        {!hidden && (
          <>
            <ItemNotes item={item} openItemSheet={openItemSheet} />
            <ItemSentences item={item} />
          </>
        )}
      </div>
    </Card>
  );
});

interface HeadProps {
  readonly item: LearningItem;
  readonly openItemSheet: (item: LearningItem) => void;
  /** Whether everything may be seen. */
  readonly answers: boolean;
  readonly tested: VocabularyRecallMode;
  readonly onReveal: () => void;
}

function Head({ item, openItemSheet, answers, tested, onReveal }: HeadProps) {
  const { voice, locale, lookUpWord } = useCurrentBook();
  const text = useText();
  const wordHidden = !answers && tested === 'hideWord';
  const meaningHidden = !answers && tested === 'hideMeaning';
  const { id, code, meaning, pronunciationAudio, phoneticUk, partOfSpeech } = item;
  const headword = headwordOrPlaceholder(item, text);
  const kind = code === 'PHRASE' ? 'phrase' : 'vocabulary';
  const title = unquoteForComparison(headword, item.title, locale);
  // How a word sounds and what kind it is help a child to think of its meaning.
  const helps = answers || code === 'WORD';
  const kindOfWord = helps ? partOfSpeech : null;
  const shownMeaning = meaningHidden ? null : meaning;
  const content = (
    <div className={styles.texts}>
      {wordHidden ? (
        <LearningItemText
          noun={code === 'PHRASE' ? text.hub.phrase : text.hub.word}
          onReveal={onReveal}
          data-testid={`${kind}-hidden-word-${id}`}
        />
      ) : (
        <div className={styles.heading} data-testid={`${kind}-heading-${id}`}>
          <h2 className={styles.word} lang={code === 'GRAMMAR' ? locale : 'en'}>
            <TappableItemLine
              onTap={answers ? headwordTap(item, { openItemSheet, lookUpWord }) : undefined}
              data-testid={`learning-item-lookup-${id}`}
            >
              {headword}
            </TappableItemLine>
          </h2>
          {helps && phoneticUk !== null && (
            <span className={`phonetic ${styles.phonetic}`} data-testid={`vocabulary-phonetic-${id}`}>
              {text.hub.uk} {phoneticUk}
            </span>
          )}
        </div>
      )}
      {title !== null && <p lang={locale}>{title}</p>}
      {(kindOfWord !== null || shownMeaning !== null) && (
        <p className={styles.meaning} lang={locale} data-testid={`vocabulary-definition-${id}`}>
          {kindOfWord !== null && (
            <span data-testid={`vocabulary-part-of-speech-${id}`}>
              <Pill tone="teal">{kindOfWord}</Pill>
            </span>
          )}{' '}
          {shownMeaning !== null && <span data-testid={`vocabulary-meaning-${id}`}>{shownMeaning}</span>}
        </p>
      )}
      {meaningHidden && (
        <LearningItemText noun={text.hub.meaning} onReveal={onReveal} data-testid={`${kind}-hidden-meaning-${id}`} />
      )}
    </div>
  );
  if (!pronunciationAudio || wordHidden) return <div className={styles.head}>{content}</div>;
  return (
    <SpokenRow voice={voice} audio={pronunciationAudio} className={styles.head}>
      <AudioPlayButton
        voice={voice}
        audio={pronunciationAudio}
        label={text.hub.pronunciationOf({ item: headword })}
        size="child"
        data-testid={`vocabulary-audio-${id}`}
      />
      {content}
    </SpokenRow>
  );
}
