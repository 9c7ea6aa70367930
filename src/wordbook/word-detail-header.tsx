/*
 * Draws the top card of a word: how it sounds, how it is spelled and pronounced, its senses by
 * part of speech, and the button that removes it. What the word lacks is left out, while the
 * remove button stays in place and is merely disabled. The only state kept here is which senses
 * are unfolded; the voice, the way to ask again and the removal come from the page.
 */
import { useState } from 'react';
import { AudioPlayButton } from '../audio/audio-play-button';
import type { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { SpokenOnly } from '../ui/spoken-only';
import { DictionaryPanelBlock } from '../words/dictionary-panel-block';
import { firstSenses, groupDefinitionsByPartOfSpeech } from '../words/senses';
import type { WordbookWord } from '../words/wordbook-word';
import { MissingMeanings } from './missing-meanings';
import styles from './word-detail-header.module.css';
import { bareSigns, sensesOf } from './word-looks';
import { soundOfWord, type AskAgain } from './word-sounds';

const { useText } = textsOf('wordbook', 'learning');

interface WordDetailHeaderProps {
  readonly word: WordbookWord;
  readonly voice: LearningVoice;
  readonly askAgain: AskAgain;
  /** Undefined while nothing can be removed. */
  readonly onRemove: (() => void) | undefined;
}

export function WordDetailHeader({ word, voice, askAgain, onRemove }: WordDetailHeaderProps) {
  const text = useText();
  // The initial value counts only on mount. The page gives this header the word key as its React
  // key, so another word starts with firstSenses again and doesn't inherit what was unfolded
  // before.
  const [shown, setShown] = useState(firstSenses);
  const sound = soundOfWord(word, askAgain);
  // The slashes are added in the markup. An empty result hides the whole line, label included, so
  // that no bare pair of slashes appears.
  const signs = bareSigns(word.phoneticUk);
  return (
    <Card className={styles.card}>
      <div className={styles.head}>
        {sound && (
          <AudioPlayButton
            voice={voice}
            audio={sound}
            label={text.hub.pronunciationOf({ item: word.word })}
            size="child"
            data-testid={`wordbook-audio-${word.wordKey}`}
          />
        )}
        <div>
          <h2 lang="en">{word.word}</h2>
          {signs && (
            <span className={`phonetic ${styles.phonetic}`}>
              {text.hub.uk} /{signs}/
            </span>
          )}
        </div>
      </div>
      <MissingMeanings word={word} />
      <DictionaryPanelBlock
        groups={groupDefinitionsByPartOfSpeech(sensesOf(word))}
        locale={word.displayLocale}
        shown={shown}
        onShow={setShown}
        testIds={{
          tag: 'wordbook-part-of-speech-',
          toggle: 'wordbook-pos-toggle-',
          allGroups: `wordbook-parts-of-speech-toggle-${word.wordKey}`,
        }}
      />
      <Button
        kind="tonal"
        tone="secondary"
        size="small"
        icon="trash"
        className={styles.remove}
        disabled={!onRemove}
        onClick={onRemove}
      >
        {text.wordbook.remove}
        <SpokenOnly> {word.word}</SpokenOnly>
      </Button>
    </Card>
  );
}
