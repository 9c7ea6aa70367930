import { memo, type ReactNode } from 'react';
import { AudioPlayButton } from '../audio/audio-play-button';
import type { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { Card } from '../ui/card';
import { classes } from '../ui/classes';
import { PartOfSpeechTag, DictionaryGroupBlock } from '../words/dictionary-panel-block';
import { LearningItemText } from '../words/learning-item-text';
import type { VocabularyRecallMode } from '../words/recall-mode-control';
import { groupDefinitionsByPartOfSpeech } from '../words/senses';
import type { WordbookWord } from '../words/wordbook-word';
import { MissingMeanings } from './missing-meanings';
import styles from './word-list-tile.module.css';
import { bareSigns, partOfSpeechLabelsOf, sensesOf } from './word-looks';
import { soundOfWord, type AskAgain } from './word-sounds';

const { useText } = textsOf('wordbook', 'learning');

interface WordListTileActions {
  readonly open: (word: WordbookWord) => void;
  /** A finger has come down and may be about to open it. */
  readonly prepare: (word: WordbookWord) => void;
  readonly remove: (word: WordbookWord) => void;
  readonly askAgain: AskAgain;
  /** Shows what is hidden, or hides it again. */
  readonly reveal: (wordKey: string) => void;
}

interface WordListTileProps {
  readonly word: WordbookWord;
  readonly voice: LearningVoice;
  readonly recallMode: VocabularyRecallMode;
  readonly revealed: boolean;
  readonly removable: boolean;
  readonly actions: WordListTileActions;
}

/** A kept word among others. What a self-test hides keeps its place: the list stands still while a child uncovers it. */
export const WordListTile = memo(function WordListTile(props: WordListTileProps) {
  const { word, voice, recallMode, revealed, removable, actions } = props;
  const text = useText();
  // Nothing can be asked of a word without a meaning.
  const testing = recallMode === 'hideWord' || (recallMode === 'hideMeaning' && sensesOf(word).length > 0);
  const hidden = testing && !revealed;
  const wordHidden = hidden && recallMode === 'hideWord';
  const sound = soundOfWord(word, actions.askAgain);
  const reveal = () => actions.reveal(word.wordKey);
  return (
    <Card padding="none" className={styles.tile} data-testid={`wordbook-word-${word.wordKey}`}>
      <Covered
        className={styles.word}
        tested={recallMode === 'hideWord'}
        hidden={hidden}
        cover={
          <LearningItemText small noun={text.hub.word} onReveal={reveal} data-testid={`wordbook-hidden-word-${word.wordKey}`} />
        }
      >
        {sound && (
          <AudioPlayButton
            voice={voice}
            audio={sound}
            label={text.hub.pronunciationOf({ item: word.word })}
            data-testid={`wordbook-audio-${word.wordKey}`}
          />
        )}
        <Name word={word} actions={hidden ? null : actions} />
      </Covered>
      <Covered
        className={styles.meaning}
        tested={testing && recallMode === 'hideMeaning'}
        hidden={hidden}
        cover={
          <>
            {partOfSpeechLabelsOf(word).map((partOfSpeech) => (
              <PartOfSpeechTag key={partOfSpeech} partOfSpeech={partOfSpeech} />
            ))}
            <LearningItemText
              small
              noun={text.hub.meaning}
              onReveal={reveal}
              data-testid={`wordbook-hidden-meaning-${word.wordKey}`}
            />
          </>
        }
      >
        <Meaning word={word} />
      </Covered>
      <IconButton
        icon="trash"
        label={wordHidden ? text.wordbook.remove : text.wordbook.removeWord({ word: word.word })}
        className={styles.remove}
        disabled={!removable}
        onClick={() => actions.remove(word)}
      />
      {testing && revealed && (
        <IconButton
          icon="eye-off"
          label={text.hub.hideAnswersAgain}
          className={styles.hide}
          onClick={reveal}
          data-testid={`wordbook-hide-answer-${word.wordKey}`}
        />
      )}
    </Card>
  );
});

interface CoverProps {
  /** Anything else is always seen. */
  readonly tested: boolean;
  readonly hidden: boolean;
  readonly cover: ReactNode;
  readonly className: string | undefined;
  readonly children: ReactNode;
}

/** Both lie in one place, which is as large as the larger of them, whichever is seen. */
function Covered({ tested, hidden, cover, className, children }: CoverProps) {
  return (
    <div className={classes(styles.covered, className)}>
      <div className={styles.content} data-away={(tested && hidden) || undefined}>
        {children}
      </div>
      {tested && (
        <div className={styles.cover} data-away={!hidden || undefined}>
          {cover}
        </div>
      )}
    </div>
  );
}

interface NameProps {
  readonly word: WordbookWord;
  /** Null while a press anywhere on the card reveals something. */
  readonly actions: WordListTileActions | null;
}

function Name({ word, actions }: NameProps) {
  const text = useText();
  const signs = bareSigns(word.phoneticUk);
  return (
    <div className={styles.name}>
      <h3 lang="en">
        {actions ? (
          <button
            type="button"
            className={styles.open}
            onPointerDown={() => actions.prepare(word)}
            onClick={() => actions.open(word)}
          >
            {word.word}
          </button>
        ) : (
          word.word
        )}
      </h3>
      {signs && (
        <span className={`phonetic ${styles.phonetic}`}>
          {text.hub.uk} /{signs}/
        </span>
      )}
    </div>
  );
}

function Meaning({ word }: { readonly word: WordbookWord }) {
  return (
    <>
      <DictionaryGroupBlock groups={groupDefinitionsByPartOfSpeech(sensesOf(word))} locale={word.displayLocale} />
      <MissingMeanings word={word} />
    </>
  );
}
