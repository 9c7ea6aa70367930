import { useLayoutEffect, useRef, type ComponentProps } from 'react';
import { useText } from '../l10n/use-text';
import { TextField } from '../ui/text-field';
import { groupPhoneNumber, phoneDigits } from './phone-number';

interface PhoneFieldProps extends Omit<ComponentProps<typeof TextField>, 'label' | 'value' | 'onChange'> {
  /** Digits only. */
  readonly phone: string;
  readonly onChange: (phone: string) => void;
}

/** A mobile number of mainland China, shown in groups. */
export function PhoneField({ phone, onChange, ...rest }: PhoneFieldProps) {
  const text = useText();
  const field = useRef<HTMLInputElement>(null);
  const digitsBeforeCaret = useRef<number | null>(null);

  // The groups are made anew with every digit; who corrects one in the middle goes on writing there.
  useLayoutEffect(() => {
    const digits = digitsBeforeCaret.current;
    digitsBeforeCaret.current = null;
    if (digits === null || !field.current) return;
    const caret = digits + (digits > 7 ? 2 : digits > 3 ? 1 : 0);
    field.current.setSelectionRange(caret, caret);
  });

  return (
    <TextField
      type="tel"
      inputMode="numeric"
      autoComplete="tel"
      enterKeyHint="next"
      {...rest}
      ref={field}
      label={text.profileEditor.phoneNumber}
      prefix="+86"
      value={groupPhoneNumber(phone)}
      onChange={(written) => {
        const caret = field.current?.selectionStart ?? written.length;
        const digits = phoneDigits(written);
        digitsBeforeCaret.current = Math.min(written.slice(0, caret).replace(/\D/g, '').length, digits.length);
        onChange(digits);
      }}
    />
  );
}
