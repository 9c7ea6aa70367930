import { memo, useCallback, useEffect, useMemo, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import type { LearningItem, LearningSectionCode } from '../lessons/learning-items';
import { recallExampleList } from '../lessons/recall-examples';
import { useCurrentBook } from '../practice/current-book';
import { EmptyStateView } from '../ui/state-views';
import type { VocabularyRecallMode } from '../words/recall-mode-control';
import { LearningItemCard } from './learning-item-card';
import { LearningItemSheet } from './learning-item-sheet';
import { RecallCard } from './recall-card';
import { LearningSectionSummaryCard } from './section-summary-card';

const { useText } = textsOf('learning');

interface LearningSectionViewProps {
  readonly code: LearningSectionCode;
  readonly items: readonly LearningItem[];
}

/** What a child has done in one round of testing itself. Another mode begins another round. */
interface Recall {
  readonly mode: VocabularyRecallMode;
  /** Items, or examples by the names of their recordings. */
  readonly revealedItemIds: readonly string[];
  readonly completedRecallAudioIds: readonly string[];
}

/** All words, phrases, patterns or grammar points of a book. */
export const LearningSectionView = memo(function LearningSectionView({ code, items }: LearningSectionViewProps) {
  const { study, voice } = useCurrentBook();
  const [recall, setRecall] = useState<Recall>({ mode: 'showAll', revealedItemIds: [], completedRecallAudioIds: [] });
  const [sheet, setSheet] = useState<{ readonly item: LearningItem | null; readonly open: boolean }>({ item: null, open: false });

  useEffect(() => void study.prepareAudio(items), [study, items]);
  // The child has gone to another section or page.
  useEffect(() => () => voice.silence(), [voice]);

  // The same for all cards, so that a tap on one doesn't draw the others again.
  const openItemSheet = useCallback((item: LearningItem) => setSheet({ item, open: true }), []);
  const changeRecallMode = (mode: VocabularyRecallMode) => {
    if (mode === 'listenToExamples' || recall.mode === 'listenToExamples') voice.silence();
    setRecall({ mode, revealedItemIds: [], completedRecallAudioIds: [] });
  };
  const toggleItemRevealed = useCallback((id: string) => {
    setRecall(({ revealedItemIds, ...rest }) => ({
      ...rest,
      revealedItemIds: revealedItemIds.includes(id) ? revealedItemIds.filter((other) => other !== id) : [...revealedItemIds, id],
    }));
  }, []);
  return (
    <>
      <LearningSectionSummaryCard
        code={code}
        items={items}
        {...(code === 'WORD' || code === 'PHRASE' ? { recallMode: recall.mode, onRecallModeChanged: changeRecallMode } : {})}
      />
      {recall.mode === 'listenToExamples' ? (
        <RecallCards
          items={items}
          recall={recall}
          onReveal={toggleItemRevealed}
          onHeard={(id) =>
            setRecall(({ completedRecallAudioIds, ...rest }) => ({
              ...rest,
              completedRecallAudioIds: [...completedRecallAudioIds, id],
            }))
          }
          openItemSheet={openItemSheet}
        />
      ) : (
        items.map((item) => (
          <LearningItemCard
            key={item.id}
            item={item}
            recallMode={recall.mode}
            revealed={recall.revealedItemIds.includes(item.id)}
            onReveal={toggleItemRevealed}
            openItemSheet={openItemSheet}
          />
        ))
      )}
      {sheet.item && (
        <LearningItemSheet item={sheet.item} open={sheet.open} onClose={() => setSheet({ ...sheet, open: false })} />
      )}
    </>
  );
});

interface RecallCardsProps {
  readonly items: readonly LearningItem[];
  readonly recall: Recall;
  readonly onReveal: (id: string) => void;
  readonly onHeard: (id: string) => void;
  readonly openItemSheet: (item: LearningItem) => void;
}

function RecallCards({ items, recall, onReveal, onHeard, openItemSheet }: RecallCardsProps) {
  const text = useText();
  const examples = useMemo(() => recallExampleList(items), [items]);
  if (examples.length === 0) return <EmptyStateView icon="headphones" message={text.hub.noPlayableExamples} />;
  return examples.map((example, index) => (
    <RecallCard
      key={example.audio.id}
      example={example}
      position={index + 1}
      total={examples.length}
      heard={recall.completedRecallAudioIds.includes(example.audio.id)}
      revealed={recall.revealedItemIds.includes(example.audio.id)}
      onReveal={() => onReveal(example.audio.id)}
      onHeard={() => onHeard(example.audio.id)}
      openItemSheet={openItemSheet}
    />
  ));
}
