import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

type Point = Pick<PointerEvent, 'clientX' | 'clientY'>;

/** How many times as wide as a whole picture on the screen it can be made. */
const largest = 6;

/**
 * For a picture in a dialog that scrolls: two fingers enlarge it, and one moves it. The browser would enlarge the whole app
 * instead, and leave it so.
 */
export function useEnlarging() {
  const picture = useRef<HTMLImageElement>(null);
  /** Null while the whole picture is on the screen. */
  const [size, setSize] = useState<{ readonly whole: number; readonly width: number } | null>(null);

  /** What is shown at this point stays there. */
  function enlarge(times: number, { clientX, clientY }: Point): void {
    const image = picture.current;
    if (!image) return;
    const before = image.getBoundingClientRect();
    const whole = size?.whole ?? before.width;
    const width = Math.min(before.width * times, whole * largest);
    flushSync(() => setSize(width > whole ? { whole, width } : null));
    const now = image.getBoundingClientRect();
    const grown = now.width / before.width;
    image
      .closest('dialog')
      ?.scrollBy(now.left - clientX + (clientX - before.left) * grown, now.top - clientY + (clientY - before.top) * grown);
  }

  const pinch = useEffectEvent(enlarge);
  useEffect(() => {
    const dialog = picture.current?.closest('dialog');
    if (!dialog) return undefined;
    const end = new AbortController();
    const fingers = new Map<number, Point>();
    let pinched = false;
    const lifted = ({ pointerId }: PointerEvent) => fingers.delete(pointerId);
    const touched = (event: PointerEvent) => {
      if (fingers.size === 0) pinched = false;
      if (event.pointerType === 'touch') fingers.set(event.pointerId, event);
    };
    const moved = (event: PointerEvent) => {
      const before = fingers.get(event.pointerId);
      if (!before) return;
      fingers.set(event.pointerId, event);
      const other = [...fingers].find(([id]) => id !== event.pointerId)?.[1];
      pinched ||= other !== undefined;
      if (other) pinch(distance(event, other) / distance(before, other), between(event, other));
      else dialog.scrollBy(before.clientX - event.clientX, before.clientY - event.clientY);
    };
    // The thumb that rests while another finger enlarges the picture doesn't tap it.
    const clicked = (event: MouseEvent) => pinched && event.detail > 0 && event.stopPropagation();
    dialog.addEventListener('click', clicked, { capture: true, signal: end.signal });
    dialog.addEventListener('pointerdown', touched, { signal: end.signal });
    dialog.addEventListener('pointermove', moved, { signal: end.signal });
    for (const name of ['pointerup', 'pointercancel'] as const) dialog.addEventListener(name, lifted, { signal: end.signal });
    return () => end.abort();
  }, []);

  return { picture, width: size?.width, enlarge, shrink: () => setSize(null) };
}

const distance = (one: Point, other: Point): number => Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);

const between = (one: Point, other: Point): Point => ({
  clientX: (one.clientX + other.clientX) / 2,
  clientY: (one.clientY + other.clientY) / 2,
});
