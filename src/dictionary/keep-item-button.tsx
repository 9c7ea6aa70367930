import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { useKeptItem, type KeptItemParts } from './use-kept-item';

const { useText } = textsOf('wordbook', 'dictionary');

/** Keeps one of several words that were found, or removes it again. */
export function KeepItemButton(props: KeptItemParts) {
  const text = useText();
  const { kept, canToggle, toggle } = useKeptItem(props);
  const { displayWord, wordKey } = props.item.wordbookState;
  const word = { word: displayWord };
  return (
    <Button
      kind={kept ? 'tonal' : 'outlined'}
      tone="secondary"
      size="small"
      icon={kept ? 'check' : 'plus'}
      disabled={!canToggle}
      aria-label={kept ? text.wordbook.removeWordSpoken(word) : text.wordbook.addWord(word)}
      onClick={toggle}
      data-testid={`dictionary-wordbook-${kept ? 'remove' : 'add'}-${wordKey}`}
    >
      {kept ? text.wordbook.added : text.dictionary.add}
    </Button>
  );
}
