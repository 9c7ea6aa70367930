import { useState } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import { IconTitledBlock } from '../lessons/titled-block';
import { Card } from '../ui/card';
import { Icon } from '../ui/icon';
import { TappableSentenceText } from '../ui/tappable-text';
import { rangesOfWord } from '../ui/word-tokens';
import { DictionaryPanelBlock, DictionaryGroupBlock } from '../words/dictionary-panel-block';
import { KeepWordButton } from '../words/keep-word-button';
import { normalizePartOfSpeech } from '../words/part-of-speech';
import { firstSenses, groupDefinitionsByPartOfSpeech, shownSenses, type DictionaryItemModel } from '../words/senses';
import type { WordbookStore } from '../words/wordbook-store';
import { shownWord, type DictionaryEntry } from './dictionary-entry';
import type { DictionarySearchItem } from './dictionary-service';
import { DictionaryPhoneticsRow } from './phonetics-row';
import styles from './result-card.module.css';
import { ResultNotes } from './result-notes';
import { useKeptItem } from './use-kept-item';

const { useText } = textsOf('learning', 'dictionary');

const mostExamples = 3;

interface DictionaryResultCardProps {
  readonly item: DictionarySearchItem;
  /** The language of its meanings. */
  readonly locale: string;
  readonly direction: string;
  readonly voice: LearningVoice;
  readonly wordbook: WordbookStore;
  /** For a word of an example. */
  readonly onOpenWord: (word: string) => void;
  /** Makes it a short card among others, which leads to its whole entry. */
  readonly onOpenHeadword?: ((word: string) => void) | undefined;
}

/** One word that was found: how it sounds, what it means, how it is used. */
export function DictionaryResultCard(props: DictionaryResultCardProps) {
  const { item, locale, direction, voice, wordbook, onOpenWord, onOpenHeadword } = props;
  const text = useText();
  const { entry, wordbookState } = item;
  const { sourceRefId } = wordbookState;
  const word = shownWord(entry);
  // Short cards stand below a heading of their own.
  const Word = onOpenHeadword ? 'h3' : 'h2';
  const { kept, canToggle, toggle } = useKeptItem({ item, locale, wordbook });
  return (
    <Card className={styles.card} data-testid={`dictionary-result-${sourceRefId}`}>
      <header className={styles.header}>
        <Word className={styles.word} lang="en">
          {word}
        </Word>
        <KeepWordButton
          word={word}
          kept={kept}
          disabled={!canToggle}
          onClick={toggle}
          data-testid={`dictionary-wordbook-${kept ? 'remove' : 'add'}-${wordbookState.wordKey}`}
        />
      </header>
      <DictionaryPhoneticsRow
        word={word}
        phonetics={entry.phonetics}
        voice={voice}
        owner={`fennostrada:dictionary:${encodeURIComponent(sourceRefId)}`}
        size={onOpenHeadword ? 'normal' : 'child'}
      />
      {onOpenHeadword ? (
        <IconTitledBlock icon="bulb" title={text.hub.meaning}>
          <DictionaryGroupBlock groups={groupDefinitionsByPartOfSpeech(entry.senses)} locale={locale} />
        </IconTitledBlock>
      ) : (
        <WholeEntry {...{ entry, locale, sourceRefId, onOpenWord }} />
      )}
      <footer className={styles.footer}>
        <ResultNotes item={item} locale={locale} direction={direction} />
        {onOpenHeadword && (
          <button type="button" className={styles.open} onClick={() => onOpenHeadword(word)}>
            {text.dictionary.viewEntry}
            <Icon name="next" size={20} />
          </button>
        )}
      </footer>
    </Card>
  );
}

interface WholeEntryProps extends Pick<DictionaryResultCardProps, 'locale' | 'onOpenWord'> {
  readonly entry: DictionaryEntry;
  readonly sourceRefId: string;
}

/** A meaning that is told once may have examples in several places of the entry. */
const nameOfSense = ({ partOfSpeech, meaning }: DictionaryItemModel) =>
  `${normalizePartOfSpeech(partOfSpeech)} ${meaning.trim()}`;

/** All meanings, and examples of those that are shown. */
function WholeEntry({ entry, locale, sourceRefId, onOpenWord }: WholeEntryProps) {
  const text = useText();
  const [shown, setShown] = useState(firstSenses);
  const groups = groupDefinitionsByPartOfSpeech(entry.senses);
  const visible = new Set(shownSenses(groups, shown).flatMap(({ senses }) => senses.map(nameOfSense)));
  const examples = entry.senses
    .filter((sense) => visible.has(nameOfSense(sense)))
    .flatMap((sense) => sense.examples)
    .filter(({ textEn }) => textEn.trim())
    .slice(0, mostExamples);
  const formIn = (sentence: string) =>
    [shownWord(entry), ...entry.inflections].find((form) => rangesOfWord(sentence, form).length > 0) ?? null;
  return (
    <div className={styles.entry}>
      <IconTitledBlock icon="bulb" title={text.hub.meaning}>
        <DictionaryPanelBlock
          groups={groups}
          locale={locale}
          shown={shown}
          onShow={setShown}
          testIds={{
            tag: 'dictionary-part-of-speech-',
            toggle: 'dictionary-pos-toggle-',
            allGroups: `dictionary-parts-of-speech-toggle-${sourceRefId}`,
          }}
        />
      </IconTitledBlock>
      {examples.length > 0 && (
        <IconTitledBlock icon="chat" title={text.dictionary.examples}>
          {examples.map(({ textEn, translation }, index) => (
            // oxlint-disable-next-line react/no-array-index-key -- two meanings may have the same example
            <div key={index} className={styles.example} data-testid={`dictionary-example-${index}`}>
              <p className={styles.english} data-testid={`dictionary-example-english-${textEn}`}>
                <TappableSentenceText text={textEn.trim()} highlightWord={formIn(textEn)} onWord={onOpenWord} />
              </p>
              {translation.trim() && (
                <p className={styles.translation} lang={locale}>
                  {translation.trim()}
                </p>
              )}
            </div>
          ))}
        </IconTitledBlock>
      )}
    </div>
  );
}
