import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react';
import { textsOf } from '../l10n/use-text';
import { TextField } from '../ui/text-field';
import { editPhone, groupPhoneNumber } from './phone-number';

const { useText } = textsOf('auth');

interface PhoneFieldProps extends Omit<ComponentProps<typeof TextField>, 'label' | 'value' | 'onChange'> {
  readonly label?: string;
  /** Digits only. */
  readonly phone: string;
  readonly onChange: (phone: string) => void;
}

/** A mobile number of mainland China, shown in groups. */
export function PhoneField({ phone, onChange, ...rest }: PhoneFieldProps) {
  const text = useText();
  const field = useRef<HTMLInputElement>(null);
  const [edit, setEdit] = useState({ digitsBeforeCaret: 0 });

  // Every edit groups the digits again. The caret is put back, so that a user can correct a digit in the middle.
  useLayoutEffect(() => {
    const { digitsBeforeCaret: digits } = edit;
    const caret = digits + (digits > 7 ? 2 : digits > 3 ? 1 : 0);
    if (document.activeElement === field.current) field.current?.setSelectionRange(caret, caret);
  }, [edit]);

  return (
    <TextField
      type="tel"
      autoComplete="tel"
      enterKeyHint="next"
      {...rest}
      ref={field}
      label={rest.label ?? text.authCore.phoneNumber}
      prefix="+86"
      value={groupPhoneNumber(phone)}
      onChange={(written, composing) => {
        const edited = editPhone(phone, written, field.current?.selectionStart ?? written.length);
        if (!composing) setEdit(edited);
        onChange(edited.phone);
      }}
    />
  );
}
