import type { ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { BottomSheet } from '../ui/bottom-sheet';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';

interface WordPanelProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly title: ReactNode;
  /** What to do with the word: it stays in sight, however long the rest is. */
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

/** All about one word or phrase, over the page that it stands on: a sheet under the thumb, or a dialog where there is room. */
export function WordPanel({ open, onClose, title, action, children }: WordPanelProps) {
  const text = useText();
  if (matchMedia('(width < 600px)').matches) {
    return (
      <BottomSheet
        open={open}
        onClose={onClose}
        title={title}
        action={action}
        reaches="[data-word]"
        data-testid="dictionary-bottom-sheet-mobile"
      >
        {children}
      </BottomSheet>
    );
  }
  return (
    <Dialog
      open={open}
      onClose={onClose}
      title={title}
      size="wide"
      reaches="[data-word]"
      data-testid={matchMedia('(width < 900px)').matches ? 'dictionary-dialog-tablet' : 'dictionary-dialog-desktop'}
      actions={
        <>
          <Button kind="text" onClick={onClose}>
            {text.shell.close}
          </Button>
          {action}
        </>
      }
    >
      {children}
    </Dialog>
  );
}
