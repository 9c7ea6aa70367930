import { Fragment, useCallback, useState, type ReactNode } from 'react';

/** What a dialog needs of its place. */
export interface DialogFrame {
  readonly open: boolean;
  readonly onClose: () => void;
}

/**
 * A place for dialogs with fields, one at a time. Each starts over when it opens, and stays until it has faded out:
 *
 *     const [place, show] = useDialogPlace();
 *     show((frame) => <NameDialog {...frame} name={name} />);
 */
export function useDialogPlace(): [place: ReactNode, show: (draw: (frame: DialogFrame) => ReactNode) => void] {
  const [dialog, setDialog] = useState<ShownDialog>();
  const show = useCallback((draw: ShownDialog['draw']) => {
    setDialog((last) => ({ draw, number: (last?.number ?? 0) + 1, open: true }));
  }, []);
  if (!dialog) return [null, show];
  const { draw, number, open } = dialog;
  // When one dialog has opened the next, closing the first must not close the second.
  const onClose = () => setDialog((now) => (now?.number === number ? { ...now, open: false } : now));
  return [<Fragment key={number}>{draw({ open, onClose })}</Fragment>, show];
}

interface ShownDialog {
  readonly draw: (frame: DialogFrame) => ReactNode;
  readonly number: number;
  readonly open: boolean;
}
