import { textsOf } from '../l10n/use-text';
import { LearningExampleRow } from '../lessons/example-row';
import { distinctFormInStory, headwordOrPlaceholder } from '../lessons/item-texts';
import type { LearningItem, LearningUsVariant } from '../lessons/learning-items';
import { IconTitledBlock } from '../lessons/titled-block';
import { useCurrentBook } from '../practice/current-book';
import styles from './item-details.module.css';
import { TappableItemLine } from './tappable-item-line';
import { storyFormTap } from './word-taps';

const { useText } = textsOf('learning');

interface ItemNotesProps {
  readonly item: LearningItem;
  readonly openItemSheet: (item: LearningItem) => void;
}

/** How an item is built and used, and its form in the story. */
export function ItemNotes({ item, openItemSheet }: ItemNotesProps) {
  const { locale, lookUpWord } = useCurrentBook();
  const text = useText();
  const { id, code, form, usage, formRelation } = item;
  const storyForm = distinctFormInStory(item, text);
  return (
    <div className={styles.notes}>
      {form !== null && (
        <IconTitledBlock icon="puzzle" title={text.hub.structure}>
          <p className={styles.form} lang="en">
            {form}
          </p>
        </IconTitledBlock>
      )}
      {usage !== null && (
        <IconTitledBlock icon="bulb" title={code === 'GRAMMAR' ? text.hub.grammarRule : text.hub.usage}>
          <p lang={locale}>{usage}</p>
        </IconTitledBlock>
      )}
      {storyForm !== null && (
        <IconTitledBlock icon="sparkle" title={text.hub.formInStory}>
          <TappableItemLine
            onTap={storyFormTap(item, storyForm, { openItemSheet, lookUpWord })}
            data-testid={`learning-story-form-lookup-${id}`}
          >
            <span className={styles.form} lang="en" data-testid={`vocabulary-story-form-${id}`}>
              {storyForm}
            </span>
            {formRelation !== null && <span lang={locale}> → {formRelation}</span>}
          </TappableItemLine>
        </IconTitledBlock>
      )}
    </div>
  );
}

/** The sentences in which the book says it, to listen to, and what Americans say. */
export function ItemSentences({ item }: { readonly item: LearningItem }) {
  const { voice, locale, lookUpWord } = useCurrentBook();
  const text = useText();
  const { id, code, source, storyExamples, example, usVariant } = item;
  const word = code === 'WORD' ? headwordOrPlaceholder(item, text) : null;
  const own = code === 'WORD' ? 'vocabulary' : 'learning';
  // A story may repeat a sentence. Here it stands only once.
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
            voice={voice}
            locale={locale}
            lookUpWord={lookUpWord}
          />
          {further.map((sentence) => (
            <LearningExampleRow
              key={sentence.text}
              sentence={sentence}
              label={text.hub.storyText}
              testId={`learning-story-example-sentence-${id}-${storyExamples.indexOf(sentence)}`}
              audioTestId={`learning-story-example-audio-${id}-${storyExamples.indexOf(sentence)}`}
              voice={voice}
              locale={locale}
              lookUpWord={lookUpWord}
            />
          ))}
        </IconTitledBlock>
      )}
      {(example.text !== null || example.translation !== null) && (
        <IconTitledBlock
          icon="chat"
          title={code === 'WORD' || code === 'PHRASE' ? text.hub.extraExample : text.hub.standardExample}
        >
          <LearningExampleRow
            sentence={example}
            highlightWord={word}
            label={text.hub.extraExample}
            testId={`${own}-example-sentence-${id}`}
            audioTestId={`learning-example-audio-${id}`}
            voice={voice}
            locale={locale}
            lookUpWord={lookUpWord}
          />
        </IconTitledBlock>
      )}
      {usVariant && <UsVariant variant={usVariant} locale={locale} />}
    </div>
  );
}

function UsVariant({
  variant: { usSpelling, usPhonetic, note },
  locale,
}: {
  readonly variant: LearningUsVariant;
  readonly locale: string;
}) {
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
