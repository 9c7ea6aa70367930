import { textsOf } from '../l10n/use-text';
import { ListCard, ListRow } from '../ui/list-row';
import { shownWord } from './dictionary-entry';
import type { DictionarySearchItem } from './dictionary-service';

const { useText } = textsOf('dictionary');

interface LookupCandidateListProps {
  readonly items: readonly DictionarySearchItem[];
  readonly onChoose: (item: DictionarySearchItem) => void;
}

/** Several words that the tapped one can be. */
export function LookupCandidateList({ items, onChoose }: LookupCandidateListProps) {
  const text = useText();
  return (
    <>
      <h3>{text.dictionary.chooseEntry}</h3>
      <ListCard>
        {items.map((item, index) => (
          <ListRow
            key={item.wordbookState.sourceRefId || index}
            title={<span lang="en">{shownWord(item.entry)}</span>}
            note={item.entry.senses
              .flatMap(({ meaning }) => meaning.trim() || [])
              .slice(0, 2)
              .join('；')}
            onClick={() => onChoose(item)}
            data-testid={`learning-dictionary-candidate-${index}`}
          />
        ))}
      </ListCard>
    </>
  );
}
