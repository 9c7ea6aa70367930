import { useEffect, useEffectEvent, type RefObject } from 'react';

interface PullDown {
  /** By how many pixels the finger is below the place where it came down. */
  readonly move: (way: number) => void;
  /** `fast` for a flick. A pull that is cancelled ends with a way of 0. */
  readonly end: (way: number, fast: boolean) => void;
}

/** Follows a finger that pulls down where nothing is scrolled, so that scrolling would do nothing. */
export function usePullDown(ref: RefObject<HTMLElement | null>, active: boolean, { move, end }: PullDown): void {
  const onMove = useEffectEvent(move);
  const onEnd = useEffectEvent(end);
  useEffect(() => {
    const element = ref.current;
    if (!element || !active) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    let start: { readonly x: number; readonly y: number; readonly time: number } | undefined;
    let pulled = 0;

    element.addEventListener(
      'touchstart',
      (event) => {
        // Another finger doesn't interrupt a pull.
        if (event.touches.length > 1 && pulled > 0) return;
        const touch = event.touches[0];
        start =
          touch && event.touches.length === 1 && isFree(event.target, element)
            ? { x: touch.clientX, y: touch.clientY, time: event.timeStamp }
            : undefined;
        pulled = 0;
        // What it touches tells its end, also when that has left the page or the sheet has closed meanwhile.
        event.target?.addEventListener('touchend', release, { once: true });
        event.target?.addEventListener('touchcancel', release, { once: true });
      },
      { signal, passive: true },
    );
    element.addEventListener(
      'touchmove',
      (event) => {
        const touch = event.touches[0];
        if (!start || !touch) return;
        const way = touch.clientY - start.y;
        // The first move decides: upwards or to the side it belongs to the content.
        if (pulled === 0 && way <= Math.abs(touch.clientX - start.x)) {
          start = undefined;
          return;
        }
        if (event.cancelable) event.preventDefault();
        pulled = Math.max(way, 1);
        onMove(pulled);
      },
      { signal, passive: false },
    );
    const release = ({ type, timeStamp }: Event) => {
      if (!start || pulled === 0) return;
      const counts = type === 'touchend' && !signal.aborted;
      const fast = counts && pulled > 40 && pulled / (timeStamp - start.time) > 0.5;
      start = undefined;
      onEnd(counts ? pulled : 0, fast);
    };
    return () => stop.abort();
  }, [ref, active]);
}

/** Whether nothing is scrolled there, and neither a dialog above nor another part of the page reacts to the finger. */
function isFree(target: EventTarget | null, within: Element): boolean {
  let element = target instanceof Element ? target : within;
  if (element.closest('dialog') !== within.closest('dialog') || getComputedStyle(element).touchAction === 'none') return false;
  while (element.scrollTop === 0 && element !== within && element.parentElement) element = element.parentElement;
  // An enlarged page goes on above what is seen of it.
  return element.scrollTop === 0 && !visualViewport?.offsetTop;
}
