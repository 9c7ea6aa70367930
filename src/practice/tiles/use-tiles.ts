import { useCallback, useLayoutEffect, useMemo, useRef, type MouseEvent, type PointerEvent } from 'react';
import { followFinger } from './follow-finger';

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
  const justDragged = useRef(false);
  // Another finger may tap during a drag, and what it has changed counts.
  const drop = useRef(onDrop);
  useLayoutEffect(() => void (drop.current = onDrop), [onDrop]);

  const glide = useCallback((change: () => void) => {
    const from = new Map(tilesIn(ref.current).map((tile) => [tile.dataset.tile, tile.getBoundingClientRect()]));
    change();
    // As any other field does.
    ref.current?.querySelector('[data-place=bank]')?.dispatchEvent(new Event('input', { bubbles: true }));
    // By then the change is drawn, and nobody has seen it yet.
    requestAnimationFrame(() => {
      for (const tile of tilesIn(ref.current)) {
        const start = from.get(tile.dataset.tile);
        const end = tile.getBoundingClientRect();
        if (!start || (start.x === end.x && start.y === end.y)) continue;
        tile.animate({ translate: [`${start.x - end.x}px ${start.y - end.y}px`, '0 0'] }, motionOf(tile));
      }
    });
  }, []);

  const area = useMemo(
    () => ({
      ref,
      onPointerDown(press: PointerEvent) {
        const { target, button, pointerType } = press;
        // A mouse scrolls with its wheel: it may grip a tile anywhere.
        const grip = target instanceof Element && target.closest(pointerType === 'mouse' ? '[data-tile]' : '[data-grip]');
        const tile = grip && grip.closest<HTMLElement>('[data-tile]');
        if (!tile || !ref.current || button !== 0) return;
        followFinger(ref.current, tile, press, (place) => {
          // Only a mouse's drag ends in a click. What comes after it, such as the next key, counts again.
          justDragged.current = true;
          setTimeout(() => (justDragged.current = false));
          const { tile: dropped } = tile.dataset;
          // The tile glides from under the finger, also back to where it was picked up.
          glide(() => {
            if (place !== undefined && dropped !== undefined) drop.current(dropped, place);
          });
        });
      },
      onClickCapture(event: MouseEvent) {
        if (justDragged.current) event.stopPropagation();
      },
    }),
    [glide],
  );

  return { area, glide };
}

const tilesIn = (area: HTMLElement | null) => [...(area?.querySelectorAll<HTMLElement>('[data-tile]') ?? [])];

/** The usual motion, or none for users who ask for that. */
function motionOf(tile: HTMLElement) {
  const style = getComputedStyle(tile);
  const calm = style.getPropertyValue('--calm').trim();
  // The build writes "220ms" as ".22s".
  const duration = Number.parseFloat(calm) * (calm.endsWith('ms') ? 1 : 1000);
  return { duration, easing: style.getPropertyValue('--ease') };
}
