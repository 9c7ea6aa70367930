import { useCallback, useRef, useState, type ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';
import type { ReaderSession } from './reader-session';

interface LeaveQuestion {
  /** True when the book may be left. Asks while a read-aloud session would be lost. */
  readonly confirmLeave: () => Promise<boolean>;
  readonly dialog: ReactNode;
}

export function useLeaveQuestion({ followAlong }: ReaderSession, active: boolean): LeaveQuestion {
  const text = useText();
  const [open, setOpen] = useState(false);
  const answer = useRef<(leave: boolean) => void>(() => undefined);

  const confirmLeave = useCallback(async () => {
    const { sentence } = followAlong.state.get();
    if (!active || !sentence) {
      if (sentence) followAlong.stop();
      return true;
    }
    followAlong.pause();
    setOpen(true);
    const leave = await new Promise<boolean>((resolve) => (answer.current = resolve));
    setOpen(false);
    if (leave) followAlong.stop();
    else followAlong.start();
    return leave;
  }, [followAlong, active]);

  const dialog = (
    <Dialog
      open={open}
      onClose={() => answer.current(false)}
      dismissible={false}
      title={text.reader.leaveReadAlongQuestion}
      actions={
        <>
          <Button kind="text" onClick={() => answer.current(true)}>
            {text.reader.exit}
          </Button>
          <Button onClick={() => answer.current(false)}>{text.reader.continueReading}</Button>
        </>
      }
    >
      {text.reader.leaveReadAlongNote}
    </Dialog>
  );
  return { confirmLeave, dialog };
}
