import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { useStore } from '../ui/use-store';
import { useWordChange } from '../words/use-word-change';
import { isItemKept } from '../words/wordbook';
import type { WordbookStore } from '../words/wordbook-store';
import { headwordOrPlaceholder } from './item-texts';
import type { LearningItem } from './learning-items';
import { buildLearningWordbookWord } from './learning-wordbook-word';

const { useText } = textsOf('learning', 'wordbook');

/** Where the words of a book are kept. */
export interface WordKeeping {
  readonly wordbook: WordbookStore;
  readonly bookKey: string;
  readonly bookTitle: string;
}

interface WordbookToggleButtonProps {
  readonly item: LearningItem;
  readonly keeping: WordKeeping;
  readonly locale: string;
  /** A child tests itself: the button must not tell the word. */
  readonly hideWord: boolean;
}

/** Keeps a word of the book in the wordbook, and removes it again. */
export function WordbookToggleButton({ item, keeping, locale, hideWord }: WordbookToggleButtonProps) {
  const { wordbook, bookKey, bookTitle } = keeping;
  const text = useText();
  const changeWord = useWordChange();
  const inWordbook = useStore(wordbook.wordbook, (words) => isItemKept(words, bookKey, item.id));
  const enabled = useStore(wordbook.wordbook, () => wordbook.isWordbookWritable);
  const book = useStore(wordbook.wordbook, () => wordbook.findWordStateEntry(bookKey));
  if (!book?.wordKeys.has(item.id)) return null;

  const word = headwordOrPlaceholder(item, text);
  const change = (wanted: boolean) =>
    wordbook.addLearningWordToWordbook(
      bookKey,
      item.id,
      wanted,
      (wanted && buildLearningWordbookWord(item, book, bookTitle, locale, text)) || undefined,
    );
  const named = { word: hideWord ? text.hub.thisWord : word };
  return (
    <Button
      kind={inWordbook ? 'tonal' : 'outlined'}
      tone="secondary"
      size="small"
      icon={inWordbook ? 'check' : 'wordbook'}
      disabled={!enabled}
      aria-label={inWordbook ? text.wordbook.removeWordSpoken(named) : text.wordbook.addWord(named)}
      onClick={() => changeWord(word, !inWordbook, change)}
      data-testid={`wordbook-toggle-${item.id}`}
    >
      {inWordbook ? text.wordbook.addedToWordbook : text.wordbook.add}
    </Button>
  );
}
