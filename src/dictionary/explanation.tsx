import { useState } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import { IconTitledBlock } from '../lessons/titled-block';
import { Skeleton } from '../ui/skeleton';
import { SpokenOnly } from '../ui/spoken-only';
import { DictionaryPanelBlock } from '../words/dictionary-panel-block';
import { firstSenses, groupDefinitionsByPartOfSpeech } from '../words/senses';
import { shownWord } from './dictionary-entry';
import type { DictionarySearchItem } from './dictionary-service';
import styles from './explanation.module.css';
import { DictionaryPhoneticsRow } from './phonetics-row';
import type { TappedWord } from './word-lookups';

const { useText } = textsOf('learning', 'dictionary');

interface ExplanationProps {
  readonly item: DictionarySearchItem;
  readonly tapped: TappedWord;
  readonly locale: string;
  readonly voice: LearningVoice;
}

/** How the word sounds and what it means, the meaning of its sentence first. */
export function Explanation({ item: { entry }, tapped, locale, voice }: ExplanationProps) {
  const text = useText();
  const [shown, setShown] = useState(firstSenses);
  const { book, readerWordId } = tapped;
  return (
    <div className={styles.explanation}>
      <DictionaryPhoneticsRow
        word={shownWord(entry)}
        phonetics={entry.phonetics}
        voice={voice}
        owner={lookupAudioSourcePrefix(tapped)}
        tapEvent={
          book && readerWordId !== undefined ? { ...book, contentId: readerWordId, kind: 'WORD', entry: 'READER_WORD' } : null
        }
        size="child"
      />
      <IconTitledBlock icon="chat" title={text.hub.meaning}>
        <DictionaryPanelBlock
          groups={groupDefinitionsByPartOfSpeech(entry.senses)}
          locale={locale}
          shown={shown}
          onShow={setShown}
          testIds={{
            tag: 'reader-dictionary-part-of-speech-',
            toggle: 'reader-dictionary-pos-toggle-',
            allGroups: 'reader-dictionary-parts-of-speech-toggle',
          }}
        />
      </IconTitledBlock>
    </div>
  );
}

function lookupAudioSourcePrefix({ word, book, readerWordId }: TappedWord): string {
  const place = book ? [readerWordId === undefined ? 'learning' : 'reader', book.bookKey, book.revisionId] : ['dictionary'];
  return ['fennostrada:dictionary-lookup', ...[...place, readerWordId ?? word].map(encodeURIComponent)].join(':');
}

/** As high as a short explanation. It fades in late: most answers come before it is seen. */
export function ExplanationToCome() {
  const text = useText();
  return (
    <div className={styles.explanation}>
      <output>
        <SpokenOnly>{text.shell.loading}</SpokenOnly>
      </output>
      <div className={styles.toCome}>
        <Skeleton width="56px" height="56px" round />
        <Skeleton height="1.4rem" lines={2} />
      </div>
    </div>
  );
}
