import { createContext, useContext, useEffect, useRef, useState, type MouseEvent, type SyntheticEvent } from 'react';
import type { Store } from '../base/store';

/** The dialogs on the screen, the uppermost last. */
export const OpenDialogs = createContext<Store<readonly Element[]> | undefined>(undefined);

interface ModalOptions {
  readonly open: boolean;
  readonly onClose: () => void;
  /** Whether Escape, the back gesture and a tap beside it close it. */
  readonly dismissible: boolean;
  /** Names what on the page behind it can still be pressed, as a CSS selector. */
  readonly reaches?: string | undefined;
}

/** What a `<dialog>` needs to follow `open`: the browser keeps the focus inside and the page behind it still. */
export function useModal({ open, onClose, dismissible, reaches }: ModalOptions) {
  const ref = useRef<HTMLDialogElement>(null);
  // What it shows stays until it has faded out.
  const [leaving, setLeaving] = useState(false);
  const pressedBeside = useRef(false);
  /** Not while its page is hidden: it closes with that, and comes back with it. */
  const shouldShow = useRef(false);
  const dialogs = useContext(OpenDialogs);

  useEffect(() => {
    const dialog = ref.current;
    if (!dialog || !open) return;
    shouldShow.current = true;
    dialog.showModal();
    dialogs?.update((others) => [...others, dialog]);
    return () => {
      shouldShow.current = false;
      dialogs?.update((others) => others.filter((other) => other !== dialog));
      setLeaving(true);
      dialog.close();
      const fading = Promise.allSettled(dialog.getAnimations().map((animation) => animation.finished));
      void fading.then(() => setLeaving(false));
    };
  }, [open, dialogs]);

  return {
    shown: open || leaving,
    props: {
      ref,
      onCancel(event: SyntheticEvent) {
        // Also fires for file choosers inside.
        if (event.target !== event.currentTarget) return;
        event.preventDefault();
        if (dismissible) onClose();
      },
      onClose(event: SyntheticEvent) {
        // The event comes late: by then it may be open again.
        if (event.target !== event.currentTarget || !shouldShow.current || ref.current?.open) return;
        // The browser closes it by itself when asked a second time.
        if (dismissible) onClose();
        else ref.current?.showModal();
      },
      // Only a press that begins and ends beside it counts, not one that slips out while selecting text.
      onPointerDown(event: MouseEvent) {
        pressedBeside.current = event.target === event.currentTarget;
      },
      onClick(event: MouseEvent) {
        if (!dismissible || !pressedBeside.current || event.target !== event.currentTarget) return;
        const behind = ref.current && reaches && pressedBehind(ref.current, event, reaches);
        if (behind) behind.click();
        else onClose();
      },
    },
  };
}

/** What the user would have pressed without the dialog. The browser only tells while that is closed; nothing is drawn meanwhile. */
function pressedBehind(dialog: HTMLDialogElement, { clientX, clientY }: MouseEvent, reaches: string): HTMLElement | null {
  dialog.close();
  const behind = document.elementsFromPoint(clientX, clientY).find((element) => !dialog.contains(element));
  dialog.showModal();
  return behind?.closest<HTMLElement>(reaches) ?? null;
}
