import { useEffect, useRef, useState } from 'react';
import { useSecondsLeft } from '../auth/seconds-left';
import { pauseLeft, requestCode } from '../auth/sent-code';
import { digitsOf } from '../base/digits';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { TextField } from '../ui/text-field';
import { useSending } from './use-sending';

const { useText } = textsOf('account', 'auth');

/** Marks the field of a code, for browsers and for `FormDialog`. */
export const codeKind = 'one-time-code';

/** As long as the service's codes may be. */
export const isSmsCodeFormat = (code: string): boolean => /^\d{4,6}$/.test(code);

/** A refused code gives way to the next one that is typed. */
export function writeOver(field: HTMLInputElement | null): void {
  field?.focus();
  field?.select();
}

export interface CodeEntryProps {
  readonly label?: string | undefined;
  readonly request: () => Promise<unknown>;
  /** When a code was sent before this appeared, as `Date.now()` counts; 0 when that isn't known. */
  readonly sentBefore?: number;
  /** Says where the code has gone. */
  readonly sentTo: string;
  readonly value: string;
  readonly onChange: (code: string) => void;
  readonly error?: string | null;
  readonly length?: number;
  readonly fieldTestId?: string;
  readonly buttonTestId?: string;
}

/** A code from a text message, and the button that asks for it. */
export function CodeEntry({ request, sentBefore, sentTo, value, onChange, error, length = 6, ...rest }: CodeEntryProps) {
  const { accountSecurity: text, authCore } = useText();
  const field = useRef<HTMLInputElement>(null);
  const { busy, failure, send, forgetFailure } = useSending();
  const [sentAt, setSentAt] = useState(sentBefore);
  const secondsLeft = useSecondsLeft(() => pauseLeft(sentAt ?? 0));

  // A guardian who has just asked for a code types it next.
  useEffect(() => {
    if (sentBefore !== undefined) field.current?.focus();
  }, [sentBefore]);

  useEffect(() => {
    if (error) writeOver(field.current);
  }, [error]);

  async function ask(): Promise<void> {
    // What was typed belongs to the code before.
    onChange('');
    if (await send(async () => setSentAt(await requestCode(request)))) field.current?.focus();
  }

  return (
    <TextField
      ref={field}
      label={rest.label ?? authCore.smsCode}
      inputMode="numeric"
      autoComplete={codeKind}
      value={value}
      tidy={(written) => digitsOf(written).slice(0, length)}
      onChange={(code) => {
        forgetFailure();
        onChange(code);
      }}
      error={error ?? failure}
      hint={sentAt === undefined ? null : sentTo}
      data-testid={rest.fieldTestId}
      suffix={
        <Button
          kind="text"
          size="small"
          busy={busy}
          disabled={secondsLeft > 0}
          data-testid={rest.buttonTestId}
          onClick={() => void ask()}
        >
          {secondsLeft > 0 ? authCore.resendIn({ seconds: secondsLeft }) : sentAt === undefined ? text.sendCode : text.resend}
        </Button>
      }
    />
  );
}
