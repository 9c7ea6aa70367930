import { textsOf } from '../l10n/use-text';
import { TextField } from '../ui/text-field';

const { useText } = textsOf('account');

interface PhraseFieldProps {
  readonly phrase: string;
  readonly value: string;
  readonly onChange: (value: string) => void;
  readonly testId?: string;
}

/** A word to type before something that can't be undone. It can't be typed by accident. */
export function PhraseField({ phrase, value, onChange, testId }: PhraseFieldProps) {
  const { accountSecurity } = useText();
  return (
    <TextField
      label={accountSecurity.typeToConfirm({ word: phrase })}
      autoComplete="off"
      // The words begin with a capital letter, as a phone writes the first one by itself.
      autoCapitalize="sentences"
      spellCheck={false}
      value={value}
      onChange={onChange}
      data-testid={testId}
    />
  );
}

export const isPhrase = (typed: string, phrase: string): boolean => typed.trim() === phrase;
