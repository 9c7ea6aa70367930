import { textsOf } from '../l10n/use-text';
import { Button, Tip } from '../ui/button';
import { SpokenOnly } from '../ui/spoken-only';

const { useText } = textsOf('wordbook');

interface KeepWordButtonProps {
  /** Only read aloud: it tells the buttons of a page apart. */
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
      aria-pressed={kept}
    >
      <span>{kept ? text.wordbook.addedToWordbook : text.wordbook.add}</span>
      <SpokenOnly> {word}</SpokenOnly>
      <Tip>{kept ? text.wordbook.removeWordSpoken({ word }) : ''}</Tip>
    </Button>
  );
}
