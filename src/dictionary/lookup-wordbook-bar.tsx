import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { useKeptItem, type KeptItemParts } from './use-kept-item';

const { useText } = textsOf('wordbook');

/** Keeps the word, or removes it again. It holds at once, whether the service can be reached or not. */
export function LookupWordbookBar(props: KeptItemParts) {
  const text = useText();
  const { kept, writable, toggle } = useKeptItem(props);
  return (
    <Button
      kind={kept ? 'tonal' : 'filled'}
      tone={kept ? 'secondary' : 'primary'}
      size="child"
      icon={kept ? 'check' : 'plus'}
      // Readers tell a press that took effect by this, and that another one undoes it.
      aria-pressed={kept}
      disabled={!writable}
      wide
      onClick={toggle}
      data-testid={kept ? 'dictionary-wordbook-added' : 'dictionary-wordbook-add'}
    >
      {!writable ? text.wordbook.syncStatus.readOnly : kept ? text.wordbook.addedToWordbook : text.wordbook.add}
    </Button>
  );
}
