import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { useStore } from '../ui/use-store';
import { useWordChange } from '../words/use-word-change';
import type { WordbookStore } from '../words/wordbook-store';
import type { DictionarySearchItem } from './dictionary-service';
import { isItemInWordbook, keepItem } from './keep-item';
import type { TappedWord } from './word-lookups';

const { useText } = textsOf('wordbook');

interface LookupWordbookBarProps {
  readonly item: DictionarySearchItem;
  readonly tapped: TappedWord;
  readonly locale: string;
  readonly wordbook: WordbookStore;
}

/** Keeps the word, or removes it again. It holds at once, whether the service can be reached or not. */
export function LookupWordbookBar({ item, tapped, locale, wordbook }: LookupWordbookBarProps) {
  const text = useText();
  const changeWord = useWordChange();
  const kept = useStore(wordbook.wordbook, () => isItemInWordbook(wordbook, item));
  const writable = useStore(wordbook.wordbook, () => wordbook.isWordbookWritable);
  const change = (inWordbook: boolean) => keepItem(wordbook, item, { inWordbook, locale, tapped });
  return (
    <Button
      kind={kept ? 'tonal' : 'filled'}
      tone={kept ? 'secondary' : 'primary'}
      size="child"
      icon={kept ? 'check' : 'plus'}
      disabled={!writable}
      wide
      onClick={() => changeWord(item.wordbookState.displayWord, !kept, change)}
      data-testid={kept ? 'dictionary-wordbook-added' : 'dictionary-wordbook-add'}
    >
      {!writable ? text.wordbook.syncStatus.readOnly : kept ? text.wordbook.addedToWordbook : text.wordbook.add}
    </Button>
  );
}
