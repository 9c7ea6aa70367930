import { memo, useCallback, useEffect, useMemo, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import type { BookStudy } from '../lessons/book-study';
import type { LearningItem, LearningSectionCode } from '../lessons/learning-items';
import { recallExampleList } from '../lessons/recall-examples';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import type { VocabularyRecallMode } from '../words/recall-mode-control';
import type { WordbookStore } from '../words/wordbook-store';
import { LearningItemCard } from './learning-item-card';
import { LearningItemSheet } from './learning-item-sheet';
import type { LearningTools } from './learning-tools';
import { RecallCard } from './recall-card';
import { LearningSectionSummaryCard } from './section-summary-card';

const { useText } = textsOf('learning');

interface LearningSectionViewProps extends Omit<LearningTools, 'openItemSheet' | 'keeping'> {
  readonly code: LearningSectionCode;
  readonly items: readonly LearningItem[];
  readonly bookKey: string;
  readonly wordbook: WordbookStore;
  readonly study: BookStudy;
}

/** What a child has done in one round of testing itself. Another mode begins another round. */
interface Recall {
  readonly mode: VocabularyRecallMode;
  /** Items, or examples by the names of their recordings. */
  readonly revealedItemIds: readonly string[];
  readonly completedRecallAudioIds: readonly string[];
}

/** All words, phrases, patterns or grammar points of a book. */
export const LearningSectionView = memo(function LearningSectionView({
  code,
  items,
  bookKey,
  wordbook,
  study,
  voice,
  locale,
  lookUpWord,
}: LearningSectionViewProps) {
  const [recall, setRecall] = useState<Recall>({ mode: 'showAll', revealedItemIds: [], completedRecallAudioIds: [] });
  const [sheet, setSheet] = useState<{ readonly item: LearningItem | null; readonly open: boolean }>({ item: null, open: false });

  useEffect(() => void study.prepareAudio(items), [study, items]);
  // The child has gone to another section or page.
  useEffect(() => () => voice.silence(), [voice]);

  const bookTitle = useStore(study.content.state, ({ content }) => content?.title ?? '');
  // One for all cards, so that a tap on one doesn't draw the others again.
  const tools = useMemo(
    () => ({
      voice,
      locale,
      openItemSheet: (item: LearningItem) => setSheet({ item, open: true }),
      keeping: { wordbook, bookKey, bookTitle },
      ...(lookUpWord ? { lookUpWord } : {}),
    }),
    [voice, locale, lookUpWord, wordbook, bookKey, bookTitle],
  );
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
        {...{ code, items, bookKey, wordbook }}
        {...(code === 'WORD' || code === 'PHRASE' ? { recallMode: recall.mode, onRecallModeChanged: changeRecallMode } : {})}
      />
      {recall.mode === 'listenToExamples' ? (
        <RecallCards
          items={items}
          tools={tools}
          recall={recall}
          onReveal={toggleItemRevealed}
          onHeard={(id) =>
            setRecall(({ completedRecallAudioIds, ...rest }) => ({
              ...rest,
              completedRecallAudioIds: [...completedRecallAudioIds, id],
            }))
          }
        />
      ) : (
        items.map((item) => (
          <LearningItemCard
            key={item.id}
            item={item}
            recallMode={recall.mode}
            revealed={recall.revealedItemIds.includes(item.id)}
            onReveal={toggleItemRevealed}
            tools={tools}
          />
        ))
      )}
      {sheet.item && (
        <LearningItemSheet
          item={sheet.item}
          locale={locale}
          open={sheet.open}
          onClose={() => setSheet({ ...sheet, open: false })}
        />
      )}
    </>
  );
});

interface RecallCardsProps {
  readonly items: readonly LearningItem[];
  readonly tools: LearningTools;
  readonly recall: Recall;
  readonly onReveal: (id: string) => void;
  readonly onHeard: (id: string) => void;
}

function RecallCards({ items, tools, recall, onReveal, onHeard }: RecallCardsProps) {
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
      tools={tools}
    />
  ));
}
