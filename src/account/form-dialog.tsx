import { useEffect, useId, type FormEvent, type ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';
import type { DialogFrame } from '../ui/dialog-place';
import { Failure } from '../ui/failure';
import { codeKind, writeOver } from './code-entry';
import styles from './form-dialog.module.css';
import { useSending } from './use-sending';

const { useText } = textsOf('account');

interface FormDialogProps extends DialogFrame {
  readonly title: string;
  /** What will happen. */
  readonly text?: string;
  readonly submitLabel: string;
  readonly destructive?: boolean;
  /** Whether everything is filled in. */
  readonly ready: boolean;
  /** The dialog closes when this is done. When it fails, everything stays as it was typed. */
  readonly onSubmit: () => Promise<void>;
  readonly describe?: (error: unknown) => string;
  readonly submitTestId?: string;
  readonly children: ReactNode;
}

/** Asks for something and waits until the service has taken it. */
export function FormDialog({
  open,
  onClose,
  title,
  text,
  submitLabel,
  destructive = false,
  ready,
  onSubmit,
  describe,
  submitTestId,
  children,
}: FormDialogProps) {
  const { accountSecurity } = useText();
  const form = useId();
  const { busy, failure, send, forgetFailure } = useSending(describe);

  // A new code was asked for, and the refused one is gone.
  useEffect(() => {
    if (!ready) forgetFailure();
  }, [ready, forgetFailure]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!ready) return;
    const { currentTarget } = event;
    if (await send(onSubmit)) onClose();
    else writeOver(currentTarget.querySelector<HTMLInputElement>(`[autocomplete="${codeKind}"]`));
  }

  return (
    <Dialog
      {...{ open, onClose, title, text }}
      dismissible={!busy}
      actions={
        <>
          <Button kind="text" disabled={busy} onClick={onClose}>
            {accountSecurity.cancel}
          </Button>
          <Button
            type="submit"
            form={form}
            tone={destructive ? 'danger' : 'primary'}
            busy={busy}
            disabled={!ready}
            data-testid={submitTestId}
          >
            {submitLabel}
          </Button>
        </>
      }
    >
      <form id={form} className={styles.form} onInput={forgetFailure} onSubmit={(event) => void submit(event)}>
        {children}
        <Failure>{failure}</Failure>
      </form>
    </Dialog>
  );
}
