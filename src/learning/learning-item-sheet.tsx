import { textsOf } from '../l10n/use-text';
import { LearningExampleRow } from '../lessons/example-row';
import { distinctFormInStory, headwordOrPlaceholder } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import { IconTitledBlock } from '../lessons/titled-block';
import { useCurrentBook } from '../practice/current-book';
import { WordPanel } from '../words/word-panel';
import styles from './learning-item-sheet.module.css';

const { useText } = textsOf('learning');

interface LearningItemSheetProps {
  readonly item: LearningItem;
  readonly open: boolean;
  readonly onClose: () => void;
}

/** All about one phrase, to read at leisure. */
export function LearningItemSheet({ item, open, onClose }: LearningItemSheetProps) {
  const { locale } = useCurrentBook();
  const text = useText();
  const { meaning, source, example } = item;
  const storyForm = distinctFormInStory(item, text);
  const label = text.hub.storyText;
  return (
    <WordPanel open={open} onClose={onClose} title={<span lang="en">{headwordOrPlaceholder(item, text)}</span>}>
      <div className={styles.panel} data-testid="learning-phrase-lookup-panel">
        <IconTitledBlock icon="chat" title={text.hub.meaning}>
          <p className={styles.meaning} lang={locale}>
            {meaning}
          </p>
        </IconTitledBlock>
        {storyForm !== null && (
          <IconTitledBlock icon="book" title={text.hub.formInStory}>
            <p className="story" lang="en">
              {storyForm}
            </p>
          </IconTitledBlock>
        )}
        {source.text !== null && (
          <IconTitledBlock icon="book" title={label}>
            <LearningExampleRow sentence={source} locale={locale} label={label} testId="learning-phrase-source-sentence" />
          </IconTitledBlock>
        )}
        {example.text !== null && (
          <IconTitledBlock icon="sparkle" title={text.hub.extraExample}>
            <LearningExampleRow sentence={example} locale={locale} label={label} testId="learning-phrase-example-sentence" />
          </IconTitledBlock>
        )}
      </div>
    </WordPanel>
  );
}
