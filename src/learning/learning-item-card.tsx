import { memo } from 'react';
import { AudioPlayButton } from '../audio/audio-play-button';
import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { Pill } from '../ui/chip';
import { isSingleWord } from '../ui/word-tokens';
import { LearningItemText } from '../wordbook/learning-item-text';
import type { VocabularyRecallMode } from '../wordbook/recall-mode-control';
import { unquoteForComparison } from '../wordbook/shown-translation';
import { LearningExampleRow } from './example-row';
import { distinctFormInStory, headwordOrPlaceholder, placeOfStoryForm } from './item-texts';
import styles from './learning-item-card.module.css';
import type { LearningItem, LearningUsVariant } from './learning-items';
import type { LearningTools } from './learning-tools';
import { SpokenRow } from './spoken-row';
import { TappableItemLine } from './tappable-item-line';
import { IconTitledBlock } from './titled-block';

interface LearningItemCardProps {
  readonly item: LearningItem;
  readonly recallMode: VocabularyRecallMode;
  readonly revealed: boolean;
  /** Shows what is hidden, or hides it again. */
  readonly onReveal: (id: string) => void;
  readonly tools: LearningTools;
}

/** A word, phrase, pattern or grammar point, with its sound and its sentences. */
export const LearningItemCard = memo(function LearningItemCard({ item, recallMode, revealed, onReveal, tools }: LearningItemCardProps) {
  const text = useText();
  const reveal = () => onReveal(item.id);
  const testing = recallMode !== 'showAll';
  const hidden = testing && !revealed;
  return (
    <Card className={styles.card} data-testid={`learning-item-card-${item.id}`}>
      <div className={styles.parts}>
        <Head
          item={item}
          tools={tools}
          answers={!hidden}
          onReveal={reveal}
          wordHidden={hidden && recallMode === 'hideWord'}
          meaningHidden={hidden && recallMode === 'hideMeaning'}
        />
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
        {!hidden && (
          <>
            <Notes item={item} tools={tools} />
            <Sentences item={item} tools={tools} />
          </>
        )}
      </div>
    </Card>
  );
});

interface HeadProps {
  readonly item: LearningItem;
  readonly tools: LearningTools;
  /** Whether everything may be seen. */
  readonly answers: boolean;
  readonly wordHidden: boolean;
  readonly meaningHidden: boolean;
  readonly onReveal: () => void;
}

function Head({ item, tools, answers, wordHidden, meaningHidden, onReveal }: HeadProps) {
  const text = useText();
  const { id, code, meaning, pronunciationAudio, phoneticUk, partOfSpeech } = item;
  const headword = headwordOrPlaceholder(item, text);
  const kind = code === 'PHRASE' ? 'phrase' : 'vocabulary';
  const title = unquoteForComparison(headword, item.title, tools.locale);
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
          <h3 className={styles.word} lang={code === 'GRAMMAR' ? tools.locale : 'en'}>
            <TappableItemLine onTap={answers ? headwordTap(item, tools) : undefined} data-testid={`learning-item-lookup-${id}`}>
              {headword}
            </TappableItemLine>
          </h3>
          {answers && phoneticUk !== null && (
            <span className={`phonetic ${styles.phonetic}`} data-testid={`vocabulary-phonetic-${id}`}>
              {text.hub.uk} {phoneticUk}
            </span>
          )}
        </div>
      )}
      {title !== null && <p lang={tools.locale}>{title}</p>}
      {meaningHidden ? (
        <LearningItemText noun={text.hub.meaning} onReveal={onReveal} data-testid={`${kind}-hidden-meaning-${id}`} />
      ) : (
        <p className={styles.meaning} lang={tools.locale} data-testid={`vocabulary-meaning-${id}`}>
          {partOfSpeech !== null && <Pill tone="teal">{partOfSpeech}</Pill>} {meaning}
        </p>
      )}
    </div>
  );
  if (!pronunciationAudio || wordHidden) return <div className={styles.head}>{content}</div>;
  return (
    <SpokenRow voice={tools.voice} audio={pronunciationAudio} className={styles.head}>
      <AudioPlayButton
        voice={tools.voice}
        audio={pronunciationAudio}
        label={text.hub.pronunciationOf({ item: headword })}
        size="child"
        data-testid={`vocabulary-audio-${id}`}
      />
      {content}
    </SpokenRow>
  );
}

/** Where a tap on the word itself leads: phrases have all they need here, words lead to the dictionary. */
export function headwordTap(item: LearningItem, { openItem, lookUpWord }: LearningTools): (() => void) | undefined {
  const { code, headword, meaning, source } = item;
  if (headword === null) return undefined;
  if (code === 'PHRASE' && meaning !== null) return () => openItem(item);
  if (code !== 'WORD' || !isSingleWord(headword) || !lookUpWord) return undefined;
  const { text: sentence } = source;
  return () =>
    lookUpWord({
      word: headword,
      sentence: sentence ?? headword,
      translation: source.translation ?? '',
      context: sentence === null ? 'learningWord' : 'storySentence',
    });
}

function storyFormTap(item: LearningItem, form: string, tools: LearningTools): (() => void) | undefined {
  const { code, headword, source, formRelation } = item;
  const { lookUpWord } = tools;
  if (code === 'PHRASE') return headwordTap(item, tools);
  if (code !== 'WORD' || headword === null || !isSingleWord(form) || !lookUpWord) return undefined;
  const place = placeOfStoryForm(item, form);
  return () =>
    lookUpWord({
      word: place?.text ?? form,
      sentence: source.text ?? form,
      translation: source.translation ?? '',
      ...(place?.payload === undefined ? {} : { readerWordId: place.payload }),
      context: 'storySentence',
      form: { headword, relation: formRelation },
    });
}

interface DetailsProps {
  readonly item: LearningItem;
  readonly tools: LearningTools;
}

/** What there is to know about it. */
function Notes({ item, tools }: DetailsProps) {
  const text = useText();
  const { id, code, form, usage, formRelation, usVariant } = item;
  const storyForm = distinctFormInStory(item, text);
  return (
    <div className={styles.notes}>
      {form !== null && (
        <IconTitledBlock icon="puzzle" title={text.hub.structure}>
          <p className={styles.form}>{form}</p>
        </IconTitledBlock>
      )}
      {usage !== null && (
        <IconTitledBlock icon="bulb" title={code === 'GRAMMAR' ? text.hub.grammarRule : text.hub.usage}>
          <p lang={tools.locale}>{usage}</p>
        </IconTitledBlock>
      )}
      {storyForm !== null && (
        <IconTitledBlock icon="sparkle" title={text.hub.formInStory}>
          <TappableItemLine onTap={storyFormTap(item, storyForm, tools)} data-testid={`learning-story-form-lookup-${id}`}>
            <span className={styles.form} lang="en" data-testid={`vocabulary-story-form-${id}`}>
              {storyForm}
            </span>
            {formRelation !== null && <span lang={tools.locale}> → {formRelation}</span>}
          </TappableItemLine>
        </IconTitledBlock>
      )}
      {usVariant && <UsVariant variant={usVariant} locale={tools.locale} />}
    </div>
  );
}

/** Where it is said, to listen to. */
function Sentences({ item, tools }: DetailsProps) {
  const text = useText();
  const { id, code, source, storyExamples, example } = item;
  const word = code === 'WORD' ? headwordOrPlaceholder(item, text) : null;
  const own = code === 'WORD' ? 'vocabulary' : 'learning';
  // Stories love to say a sentence again; here once is enough.
  const texts = [source, ...storyExamples].map((sentence) => sentence.text);
  const further = storyExamples.filter((sentence, index) => texts.indexOf(sentence.text) === index + 1);
  return (
    <div className={styles.sentences}>
      {(source.text !== null || source.translation !== null || further.length > 0) && (
        <IconTitledBlock icon="book" title={further.length > 0 ? text.hub.storyExamples : text.hub.storyText}>
          <LearningExampleRow
            sentence={source}
            highlightWord={word && (item.formInStory ?? word)}
            label={text.hub.storyText}
            testId={`${own}-source-sentence-${id}`}
            audioTestId={`learning-source-audio-${id}`}
            {...tools}
          />
          {further.map((sentence, index) => (
            <LearningExampleRow
              key={sentence.text}
              sentence={sentence}
              label={text.hub.storyText}
              testId={`learning-story-example-sentence-${id}-${index}`}
              audioTestId={`learning-story-example-audio-${id}-${index}`}
              {...tools}
            />
          ))}
        </IconTitledBlock>
      )}
      {(example.text !== null || example.translation !== null) && (
        <IconTitledBlock icon="chat" title={code === 'WORD' || code === 'PHRASE' ? text.hub.extraExample : text.hub.standardExample}>
          <LearningExampleRow
            sentence={example}
            highlightWord={word}
            label={text.hub.extraExample}
            testId={`${own}-example-sentence-${id}`}
            audioTestId={`learning-example-audio-${id}`}
            {...tools}
          />
        </IconTitledBlock>
      )}
    </div>
  );
}

function UsVariant({ variant: { usSpelling, usPhonetic, note }, locale }: { readonly variant: LearningUsVariant; readonly locale: string }) {
  const text = useText();
  const parts = [
    usSpelling !== null && text.hub.spelling({ form: usSpelling }),
    usPhonetic !== null && text.hub.phonetic({ phonetic: usPhonetic }),
  ].filter((part) => part !== false);
  return (
    <IconTitledBlock icon="globe" title={text.hub.americanDifferences}>
      {parts.length > 0 && <p className="phonetic">{parts.join(' · ')}</p>}
      {note !== null && <p lang={locale}>{note}</p>}
    </IconTitledBlock>
  );
}
