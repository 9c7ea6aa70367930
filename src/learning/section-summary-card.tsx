import { textsOf } from '../l10n/use-text';
import type { LearningItem, LearningSectionCode } from '../lessons/learning-items';
import { PartName } from '../lessons/part-name';
import { sectionLook } from '../lessons/section-look';
import { useCurrentBook } from '../practice/current-book';
import { Card } from '../ui/card';
import { classes } from '../ui/classes';
import { Pill } from '../ui/pill';
import { useStore } from '../ui/use-store';
import { RecallModeControl, type VocabularyRecallMode } from '../words/recall-mode-control';
import { isItemKept } from '../words/wordbook';
import styles from './section-summary-card.module.css';

const { useText } = textsOf('learning', 'wordbook');

interface LearningSectionSummaryCardProps {
  readonly code: LearningSectionCode;
  readonly items: readonly LearningItem[];
  /** Given together, for what a child can test itself with. */
  readonly recallMode?: VocabularyRecallMode;
  readonly onRecallModeChanged?: (mode: VocabularyRecallMode) => void;
}

export function LearningSectionSummaryCard({ code, items, recallMode, onRecallModeChanged }: LearningSectionSummaryCardProps) {
  const { study, wordbook } = useCurrentBook();
  const text = useText();
  const look = sectionLook(code, items, text);
  const collected = useStore(wordbook.wordbook, (kept) => items.filter(({ id }) => isItemKept(kept, study.bookKey, id)).length);
  const isPhrases = code === 'PHRASE';
  return (
    <Card className={classes(styles.card, !recallMode && styles.nameOnly)} data-testid="learning-section-summary-card">
      <div className={styles.head}>
        <div>
          <PartName {...look} />
          <p className={styles.count}>{look.count}</p>
        </div>
        {code === 'WORD' && collected > 0 && (
          <Pill icon="star" tone="teal">
            {text.wordbook.inWordbookCount({ count: collected })}
          </Pill>
        )}
      </div>
      {recallMode && onRecallModeChanged && (
        <RecallModeControl
          mode={recallMode}
          onChanged={onRecallModeChanged}
          subject={isPhrases ? text.hub.allUsefulPhrases : text.hub.allKeyWords}
          includesListening
          itemLabel={isPhrases ? text.hub.phrase : text.hub.word}
          data-testid={isPhrases ? 'phrase-recall-mode-control' : 'vocabulary-recall-mode-control'}
        />
      )}
    </Card>
  );
}
