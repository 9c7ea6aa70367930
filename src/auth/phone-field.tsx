import type { ComponentProps } from 'react';
import { textsOf } from '../l10n/use-text';
import { TextField } from '../ui/text-field';
import { groupPhoneNumber, phoneDigits } from './phone-number';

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
  return (
    <TextField
      type="tel"
      autoComplete="tel"
      enterKeyHint="next"
      {...rest}
      label={rest.label ?? text.authCore.phoneNumber}
      prefix="+86"
      value={groupPhoneNumber(phone)}
      tidy={groupPhoneNumber}
      onChange={(written) => onChange(phoneDigits(written))}
    />
  );
}
