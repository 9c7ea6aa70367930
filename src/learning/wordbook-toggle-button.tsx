import { textsOf } from '../l10n/use-text';
import { headwordOrPlaceholder } from '../lessons/item-texts';
import type { LearningItem } from '../lessons/learning-items';
import { buildLearningWordbookWord } from '../lessons/learning-wordbook-word';
import { useCurrentBook } from '../practice/current-book';
import { useStore } from '../ui/use-store';
import { KeepWordButton } from '../words/keep-word-button';
import { useWordChange } from '../words/use-word-change';
import { isItemKept } from '../words/wordbook';

const { useText } = textsOf('learning');

interface WordbookToggleButtonProps {
  readonly item: LearningItem;
  /** A child tests itself: the button must not tell the word. */
  readonly hideWord: boolean;
}

/** Keeps a word of the book in the wordbook, and removes it again. */
export function WordbookToggleButton({ item, hideWord }: WordbookToggleButtonProps) {
  const { study, wordbook, locale } = useCurrentBook();
  const { bookKey } = study;
  const text = useText();
  const changeWord = useWordChange();
  const inWordbook = useStore(wordbook.wordbook, (words) => isItemKept(words, bookKey, item.id));
  const enabled = useStore(wordbook.wordbook, () => wordbook.isWordbookWritable);
  const book = useStore(wordbook.wordbook, () => wordbook.findWordStateEntry(bookKey));
  if (!book?.wordKeys.has(item.id)) return null;

  const bookTitle = study.content.state.get().content?.title ?? '';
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
