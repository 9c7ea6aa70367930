import { textsOf } from '../l10n/use-text';
import { headwordOrPlaceholder } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import { buildLearningWordbookWord } from '../lessons/learning-wordbook-word';
import { useStore } from '../ui/use-store';
import { KeepWordButton } from '../words/keep-word-button';
import { useWordChange } from '../words/use-word-change';
import { isItemKept } from '../words/wordbook';
import type { WordbookStore } from '../words/wordbook-store';

const { useText } = textsOf('learning');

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
  return (
    <KeepWordButton
      word={hideWord ? text.hub.thisWord : word}
      kept={inWordbook}
      disabled={!enabled}
      onClick={() => changeWord(word, !inWordbook, change)}
      data-testid={`wordbook-toggle-${item.id}`}
    />
  );
}
