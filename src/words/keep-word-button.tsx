import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';

const { useText } = textsOf('wordbook');

interface KeepWordButtonProps {
  /** Tells this word from the others for whoever listens to the page. */
  readonly word: string;
  readonly kept: boolean;
  readonly disabled: boolean;
  readonly onClick: () => void;
  readonly 'data-testid': string;
}

/** Keeps one of several words in the wordbook, or removes it again. */
export function KeepWordButton({ word, kept, ...rest }: KeepWordButtonProps) {
  const text = useText();
  return (
    <Button
      {...rest}
      kind={kept ? 'tonal' : 'outlined'}
      tone="secondary"
      size="small"
      icon={kept ? 'check' : 'wordbook'}
      aria-label={kept ? text.wordbook.removeWordSpoken({ word }) : text.wordbook.addWord({ word })}
    >
      {kept ? text.wordbook.addedToWordbook : text.wordbook.add}
    </Button>
  );
}
