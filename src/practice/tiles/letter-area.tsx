import { useEffect, useEffectEvent, useRef, type KeyboardEvent, type MouseEvent, type ReactNode } from 'react';
import { takeFocus } from '../../ui/keep-focus';
import { withTile } from './arrangement';
import styles from './letter-area.module.css';
import type { Letters } from './letter-bank';
import type { useTiles } from './use-tiles';

export interface LetterAreaProps {
  readonly area: ReturnType<typeof useTiles>['area'];
  readonly letters: Letters;
  /** Called for the Enter key when no letter is left to press. */
  readonly onEnter: () => void;
  /** Whether the keyboard writes here, also when the child comes back from another part of the book. */
  readonly hasKeys: boolean;
  /** The child does something here. */
  readonly onFocus?: () => void;
  readonly children: ReactNode;
}

/** The surroundings of letters: here they can be dragged, and the keys of a keyboard stand for them. */
export function LetterArea({ area, letters, onEnter, hasKeys, onFocus, children }: LetterAreaProps) {
  const { ref } = area;
  const takeKeys = () => takeFocus(ref.current?.querySelector('h2'));
  const shown = useRef<string>(undefined);
  const begin = useEffectEvent(() => {
    const isAnother = letters.id !== shown.current;
    shown.current = letters.id;
    if (!hasKeys) return;
    // Not when the child comes back: the page stands where it was left.
    if (isAnother) ref.current?.scrollIntoView({ block: 'nearest' });
    takeKeys();
  });
  useEffect(() => begin(), [letters.id]);
  // Otherwise the next key would press the button again that a finger or the mouse has pressed.
  const keepKeys = (event: MouseEvent) => {
    if (event.detail === 0 || !(event.target instanceof Element && event.target.closest('button'))) return;
    event.preventDefault();
    takeKeys();
  };
  const type = (event: KeyboardEvent) => onKey(event, letters, onEnter);
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- of what is inside
    <div {...area} className={styles.area} tabIndex={-1} onFocus={onFocus} onMouseDown={keepKeys} onKeyDown={type}>
      {children}
    </div>
  );
}

function onKey(event: KeyboardEvent, { tiles, placed, onChange }: Letters, onEnter: () => void): void {
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  const free = tiles.filter(({ id }) => !placed.includes(id));
  const typed = free.find(({ text }) => text.toLowerCase() === event.key.toLowerCase());
  if (typed) onChange(withTile(placed, typed.id));
  else if (event.key === 'Backspace') onChange(placed.slice(0, -1));
  // Elsewhere it presses the button that has the focus.
  else if (event.key === 'Enter' && free.length === 0 && !isOtherButton(event.target)) {
    // An Enter key that is held down would dismiss the verdict.
    if (!event.repeat) onEnter();
  } else return;
  event.preventDefault();
}

/** Letters that were pressed keep the focus, though there is nothing left to do with them. */
function isOtherButton(target: EventTarget): boolean {
  return target instanceof HTMLButtonElement && target.ariaDisabled !== 'true';
}
