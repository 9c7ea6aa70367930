import { useEffect, useRef, useState } from 'react';
import { useSecondsLeft } from '../auth/seconds-left';
import { ApiError } from '../foundation/api';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { TextField } from '../ui/text-field';
import styles from './code-entry.module.css';
import { useSending } from './use-sending';

const { useText } = textsOf('account', 'auth');

/** How long the service takes no further request for a code. */
const pauseBetweenCodes = 60_000;

/** As long as the service's codes may be. */
export const isSmsCode = (code: string): boolean => /^\d{4,6}$/.test(code);

/** Asks for a code. One that was sent a moment ago can still be entered, and the service says how long to wait. */
export async function requestCode(request: () => Promise<unknown>): Promise<void> {
  await request().catch((error: unknown) => {
    if (!(error instanceof ApiError && error.status === 429)) throw error;
  });
}

interface CodeEntryProps {
  readonly label?: string | undefined;
  readonly request: () => Promise<unknown>;
  /** When a code was sent before this appeared, as `performance.now()` counts; 0 when nobody knows. */
  readonly sentAt?: number;
  readonly onSent?: () => void;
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
export function CodeEntry({ request, sentAt, onSent, sentTo, error, length = 6, ...rest }: CodeEntryProps) {
  const { accountSecurity: text, authCore } = useText();
  const field = useRef<HTMLInputElement>(null);
  const { busy, failure, send } = useSending();
  const [lastSentAt, setLastSentAt] = useState(sentAt);
  const secondsLeft = useSecondsLeft(lastSentAt ? lastSentAt + pauseBetweenCodes : 0);

  // Whoever has just asked for a code types it next.
  const justSent = Boolean(sentAt);
  useEffect(() => {
    if (justSent) field.current?.focus();
  }, [justSent]);

  async function ask(): Promise<void> {
    if (!(await send(() => requestCode(request)))) return;
    setLastSentAt(performance.now());
    onSent?.();
    field.current?.focus();
  }

  const sent = lastSentAt !== undefined;
  return (
    <TextField
      ref={field}
      label={rest.label ?? authCore.smsCode}
      inputMode="numeric"
      autoComplete="one-time-code"
      value={rest.value}
      onChange={(written) => rest.onChange(written.replace(/\D/g, '').slice(0, length))}
      error={error ?? failure}
      hint={sent ? sentTo : null}
      data-testid={rest.fieldTestId}
      suffix={
        secondsLeft > 0 ? (
          <span className={styles.wait}>{authCore.resendIn({ seconds: secondsLeft })}</span>
        ) : (
          <Button kind="text" size="small" busy={busy} data-testid={rest.buttonTestId} onClick={() => void ask()}>
            {sent ? text.resend : text.sendCode}
          </Button>
        )
      }
    />
  );
}
