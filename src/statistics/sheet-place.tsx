import { createContext, useContext, type ReactNode } from 'react';
import { StateError } from '../base/errors';
import { useDialogPlace, type DialogFrame } from '../ui/dialog-place';

type ShowSheet = (draw: (frame: DialogFrame) => ReactNode) => void;

const SheetContext = createContext<ShowSheet | null>(null);

/**
 * Stands around the figures of one learner and shows what explains them:
 *
 *     const showSheet = useSheet();
 *     showSheet((frame) => <BadgeDetails {...frame} book={book} />);
 *
 * A sheet keeps what it was opened with: figures that arrive behind it neither move nor end it.
 */
export function SheetPlace({ children }: { readonly children: ReactNode }) {
  const [place, show] = useDialogPlace();
  return (
    <SheetContext value={show}>
      {children}
      {place}
    </SheetContext>
  );
}

export function useSheet(): ShowSheet {
  const show = useContext(SheetContext);
  if (!show) throw new StateError('There is no SheetPlace around this component');
  return show;
}
