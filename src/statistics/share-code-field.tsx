import { TextField } from '../ui/text-field';
import { useText } from './formats';

interface ShareCodeFieldProps {
  readonly value: string;
  readonly onChange: (code: string) => void;
  readonly readOnly: boolean;
}

/** Codes lack the signs that look like others. */
export const shareCodePattern = /^[23456789ABCDEFGHJKLMNPQRSTUVWXYZ]{6}$/;

/**
 * Blanks and invisible signs go first, so that a code that was copied with them still fits. Chinese and Japanese keyboards
 * can write wide letters.
 */
const codeIn = (typed: string) =>
  typed
    .normalize('NFKC')
    .replace(/[\s\p{Cf}]+/gu, '')
    .toUpperCase()
    .slice(0, 6);

/** For a code that the user has been given by the other account. */
export function ShareCodeField({ value, onChange, readOnly }: ShareCodeFieldProps) {
  const { sharing } = useText();
  return (
    <TextField
      label={sharing.codeLabel}
      hint={sharing.codeNote}
      placeholder={sharing.codeExample}
      autoCapitalize="characters"
      autoComplete="off"
      spellCheck={false}
      readOnly={readOnly}
      data-testid="statistics-sharing-code-input"
      value={value}
      tidy={codeIn}
      onChange={onChange}
    />
  );
}
