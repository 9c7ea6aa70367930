import { useId, type FormEvent, type ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';
import type { DialogFrame } from '../ui/dialog-place';
import type { Sending } from '../ui/use-sending';
import styles from './form-dialog.module.css';

const { useText } = textsOf('account');

export interface FormDialogProps extends DialogFrame {
  readonly title: string;
  /** What will happen. */
  readonly text?: string;
  readonly submitLabel: string;
  readonly destructive?: boolean;
  /** Whether everything is filled in. */
  readonly ready: boolean;
  /** A field tells why it has failed. */
  readonly sending: Sending;
  /** The dialog closes when this is done. When it fails, everything stays as it was typed. */
  readonly onSubmit: () => Promise<void>;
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
  sending: { busy, send, forgetFailure },
  onSubmit,
  submitTestId,
  children,
}: FormDialogProps) {
  const { accountSecurity } = useText();
  const form = useId();

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (ready && (await send(onSubmit))) onClose();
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
      </form>
    </Dialog>
  );
}
