import { useCallback, useState, type ReactNode } from 'react';

/** What a dialog needs of its place. */
export interface DialogFrame {
  readonly open: boolean;
  readonly onClose: () => void;
}

/**
 * A place for dialogs with fields, one at a time. Each begins anew when it opens, and stays until it has faded out:
 *
 *     const [place, show] = useDialogPlace();
 *     show((frame) => <NameDialog {...frame} name={name} />);
 */
export function useDialogPlace(): [place: ReactNode, show: (draw: (frame: DialogFrame) => ReactNode) => void] {
  const [dialog, setDialog] = useState<{ readonly draw: (frame: DialogFrame) => ReactNode; readonly number: number }>();
  const [open, setOpen] = useState(false);
  const show = useCallback((draw: (frame: DialogFrame) => ReactNode) => {
    setDialog((last) => ({ draw, number: (last?.number ?? 0) + 1 }));
    setOpen(true);
  }, []);
  const place = dialog && <Place key={dialog.number}>{dialog.draw({ open, onClose: () => setOpen(false) })}</Place>;
  return [place, show];
}

const Place = ({ children }: { readonly children: ReactNode }) => children;
