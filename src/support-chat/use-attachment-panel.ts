import { useCallback, useEffect, useRef, useState, type RefObject } from 'react';
import { useLeaveGuard } from '../ui/pages';
import { keyboardGone } from './above-keyboard';

/** The panel takes the place of the keyboard, never one on top of the other. */
export function useAttachmentPanel(bar: RefObject<HTMLElement | null>, input: RefObject<HTMLElement | null>) {
  const [open, setOpen] = useState(false);
  /** A later tap takes the place of one that still waits for the keyboard to go. */
  const turn = useRef(0);

  const close = useCallback(() => {
    turn.current += 1;
    setOpen(false);
  }, []);

  async function toggle(): Promise<void> {
    if (open) return close();
    turn.current += 1;
    const mine = turn.current;
    input.current?.blur();
    await keyboardGone();
    if (turn.current === mine) setOpen(true);
  }

  useEffect(() => {
    if (!open) return undefined;
    const pressed = ({ target }: PointerEvent) => {
      if (target instanceof Node && !bar.current?.contains(target)) close();
    };
    const typed = ({ key }: KeyboardEvent) => {
      if (key !== 'Escape') return;
      close();
      input.current?.focus();
    };
    document.addEventListener('pointerdown', pressed);
    document.addEventListener('keydown', typed);
    return () => {
      document.removeEventListener('pointerdown', pressed);
      document.removeEventListener('keydown', typed);
    };
  }, [open, close, bar, input]);

  // Going back closes the panel first.
  const stay = useCallback(async () => {
    close();
    return false;
  }, [close]);
  useLeaveGuard(open ? stay : null);

  return { open, close, toggle: () => void toggle() };
}
