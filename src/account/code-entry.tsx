import { useEffect, useRef, useState } from 'react';
import { useSecondsLeft } from '../auth/seconds-left';
import { ApiRequestError } from '../foundation/api';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { TextField } from '../ui/text-field';
import styles from './code-entry.module.css';
import { accountErrorText } from './account-errors';
import { useSending } from './use-sending';

const { useText } = textsOf('account', 'auth');

/** How long the service takes no further request for a code. */
const pauseBetweenCodes = 60_000;

/** By which browsers, and forms, know the field of a code. */
export const codeKind = 'one-time-code';

/** As long as the service's codes may be. */
export const isSmsCodeFormat = (code: string): boolean => /^\d{4,6}$/.test(code);

export interface SentCode {
  /** As `performance.now()` counts; 0 when nobody knows. */
  readonly at: number;
  /** Why the service sent no other one. */
  readonly refusal?: string;
}

/** Asks for a code. When no other comes for now, one that was sent a moment ago can still be entered. */
export async function requestCode(request: () => Promise<unknown>): Promise<SentCode> {
  try {
    await request();
    return { at: performance.now() };
  } catch (error) {
    if (error instanceof ApiRequestError && error.status === 429) return { at: 0, refusal: accountErrorText(error) };
    throw error;
  }
}

/** A refused code gives way to the next one that is typed. */
export function writeOver(field: HTMLInputElement | null): void {
  field?.focus();
  field?.select();
}

interface CodeEntryProps {
  readonly label?: string | undefined;
  readonly request: () => Promise<unknown>;
  /** The code that was sent before this appeared. */
  readonly sent?: SentCode;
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
export function CodeEntry({ request, sent, sentTo, error, length = 6, ...rest }: CodeEntryProps) {
  const { accountSecurity: text, authCore } = useText();
  const field = useRef<HTMLInputElement>(null);
  const { busy, failure, send } = useSending();
  const [last, setLast] = useState(sent);
  const secondsLeft = useSecondsLeft(last?.at ? last.at + pauseBetweenCodes : 0);

  // Whoever has just asked for a code types it next.
  const justSent = Boolean(sent?.at || sent?.refusal);
  useEffect(() => {
    if (justSent) field.current?.focus();
  }, [justSent]);

  useEffect(() => {
    if (error) writeOver(field.current);
  }, [error]);

  async function ask(): Promise<void> {
    if (await send(async () => setLast(await requestCode(request)))) field.current?.focus();
  }

  return (
    <TextField
      ref={field}
      label={rest.label ?? authCore.smsCode}
      inputMode="numeric"
      autoComplete={codeKind}
      value={rest.value}
      onChange={(written) => rest.onChange(written.replace(/\D/g, '').slice(0, length))}
      error={error ?? failure}
      hint={last ? (last.refusal ?? sentTo) : null}
      data-testid={rest.fieldTestId}
      suffix={
        secondsLeft > 0 ? (
          <span className={styles.wait}>{authCore.resendIn({ seconds: secondsLeft })}</span>
        ) : (
          <Button kind="text" size="small" busy={busy} data-testid={rest.buttonTestId} onClick={() => void ask()}>
            {last ? text.resend : text.sendCode}
          </Button>
        )
      }
    />
  );
}
