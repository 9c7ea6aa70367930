import { useCallback, useLayoutEffect, useMemo, useRef, type MouseEvent, type PointerEvent } from 'react';

/** A finger that rests still moves by a few pixels. Only a longer way is a drag. */
const threshold = 8;
/** How far beside a place a tile may be dropped: children aim with the whole hand. */
const reach = 64;
/** The bank lies close below the word: a tile that falls between them is meant for the word. */
const bankIsFarther = 24;
/** Children tap twice. A second tap this near the first, in milliseconds and pixels, could hit a tile that has glided there. */
const secondTap = { within: 300, near: 24 };

interface Drag {
  readonly tile: HTMLElement;
  readonly pointerId: number;
  readonly x: number;
  readonly y: number;
  moving: boolean;
}

/**
 * Lets the tiles of an exercise be dragged, and glide to where they go however they were moved:
 *
 *     const { area, glide } = useTiles((tile, place) => submission.edit(placed(tile, place)));
 *     <div {...area}>
 *       <button data-tile={id} data-grip onClick={() => glide(() => submission.edit(…))} />
 *       <li data-place={index} />
 *
 * A tap on a tile must do the same as a drag: neither keyboards nor screen readers drag. What is gripped needs
 * `touch-action: none`, and nothing else, so that the page scrolls elsewhere.
 */
export function useTiles(onDrop: (tile: string, place: string) => void) {
  const ref = useRef<HTMLDivElement>(null);
  const drag = useRef<Drag>(null);
  const justDragged = useRef(false);
  const lastTap = useRef({ timeStamp: -Infinity, clientX: 0, clientY: 0 });
  const before = useRef<ReadonlyMap<string | undefined, DOMRect>>(new Map());

  const glide = useCallback((change: () => void) => {
    before.current = new Map(tilesIn(ref.current).map((tile) => [tile.dataset.tile, tile.getBoundingClientRect()]));
    change();
  }, []);

  useLayoutEffect(() => {
    const from = before.current;
    if (from.size === 0 || !ref.current) return;
    before.current = new Map();
    const { duration, easing } = motionOf(ref.current);
    for (const tile of tilesIn(ref.current)) {
      const start = from.get(tile.dataset.tile);
      const end = tile.getBoundingClientRect();
      if (!start || (start.x === end.x && start.y === end.y)) continue;
      tile.animate({ translate: [`${start.x - end.x}px ${start.y - end.y}px`, '0 0'] }, { duration, easing });
    }
  });

  const area = useMemo(() => {
    const letGo = () => {
      const { tile } = drag.current ?? {};
      drag.current = null;
      tile?.style.removeProperty('translate');
      tile?.removeAttribute('data-dragged');
      markPlace(ref.current, null);
    };
    return {
      ref,
      onPointerDown({ target, button, isPrimary, pointerId, pointerType, clientX: x, clientY: y }: PointerEvent) {
        // A mouse scrolls with its wheel: it may grip a tile anywhere.
        const grip = target instanceof Element && target.closest(pointerType === 'mouse' ? '[data-tile]' : '[data-grip]');
        const tile = grip && grip.closest<HTMLElement>('[data-tile]');
        if (tile && button === 0 && isPrimary) drag.current = { tile, pointerId, x, y, moving: false };
      },
      onPointerMove({ pointerId, clientX, clientY }: PointerEvent) {
        const moved = drag.current;
        if (moved?.pointerId !== pointerId) return;
        const [x, y] = [clientX - moved.x, clientY - moved.y];
        if (!moved.moving && Math.hypot(x, y) < threshold) return;
        if (!moved.moving) moved.tile.setPointerCapture(pointerId);
        moved.moving = true;
        moved.tile.dataset.dragged = '';
        moved.tile.style.translate = `${x}px ${y}px`;
        markPlace(ref.current, nearestPlace(ref.current, moved, clientX, clientY));
      },
      onPointerUp({ clientX, clientY }: PointerEvent) {
        const dropped = drag.current;
        if (!dropped?.moving) return letGo();
        // Only a mouse's drag ends in a click. What comes after it, such as the next key, counts again.
        justDragged.current = true;
        setTimeout(() => (justDragged.current = false));
        const place = nearestPlace(ref.current, dropped, clientX, clientY)?.dataset.place;
        const { tile } = dropped.tile.dataset;
        // The tile glides from under the finger, not from where it was picked up.
        if (place !== undefined && tile !== undefined) glide(() => onDrop(tile, place));
        letGo();
      },
      onPointerCancel: letGo,
      onClickCapture(event: MouseEvent) {
        const { target, detail, timeStamp, clientX, clientY } = event;
        const before = lastTap.current;
        const isTap = detail > 0 && target instanceof Element && target.closest('[data-tile]') !== null;
        const isSecond =
          isTap &&
          timeStamp - before.timeStamp < secondTap.within &&
          Math.hypot(clientX - before.clientX, clientY - before.clientY) < secondTap.near;
        if (isTap) lastTap.current = { timeStamp, clientX, clientY };
        if (justDragged.current || isSecond) event.stopPropagation();
      },
    };
  }, [glide, onDrop]);

  return { area, glide };
}

const tilesIn = (area: HTMLElement | null) => [...(area?.querySelectorAll<HTMLElement>('[data-tile]') ?? [])];

const placesIn = (area: HTMLElement | null) => [...(area?.querySelectorAll<HTMLElement>('[data-place]') ?? [])];

function markPlace(area: HTMLElement | null, place: HTMLElement | null): void {
  for (const each of placesIn(area)) each.toggleAttribute('data-aimed', each === place);
}

function nearestPlace(area: HTMLElement | null, drag: Drag, x: number, y: number): HTMLElement | null {
  let nearest = null;
  let least = reach;
  for (const place of placesIn(area)) {
    // The dragged tile may be a place itself, such as a row. It has moved with the finger, so its old place is compared.
    const [pointX, pointY] = place === drag.tile ? [2 * x - drag.x, 2 * y - drag.y] : [x, y];
    const { left, right, top, bottom } = place.getBoundingClientRect();
    const beside = Math.hypot(Math.max(left - pointX, 0, pointX - right), Math.max(top - pointY, 0, pointY - bottom));
    const distance = place.dataset.place === 'bank' ? beside + bankIsFarther : beside;
    if (distance >= least) continue;
    least = distance;
    nearest = place;
  }
  return nearest;
}

/** The usual motion, or none for users who ask for that. */
function motionOf(area: HTMLElement) {
  const style = getComputedStyle(area);
  return { duration: Number.parseFloat(style.getPropertyValue('--calm')), easing: style.getPropertyValue('--ease') };
}
