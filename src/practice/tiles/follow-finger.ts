import type { PointerEvent as Press } from 'react';

/** A finger that rests still moves by a few pixels. Only a longer way is a drag. */
const threshold = 8;
/** How far beside a place a tile may be dropped: children aim with the whole hand. */
const reach = 64;
/** The bank lies close below the word: a tile that falls between them is meant for the word. */
const bankIsFarther = 24;

/**
 * Lets one finger, or the mouse, drag a tile to wherever it lets go: to one of the places, or far from all. Other fingers may
 * rest, tap and drag meanwhile.
 */
export function followFinger(
  area: HTMLElement,
  tile: HTMLElement,
  { pointerId, clientX: x, clientY: y }: Press,
  onDrop: (place: string | undefined) => void,
): void {
  const end = new AbortController();
  let drags = false;

  const follow = (event: PointerEvent) => {
    const { clientX, clientY } = event;
    if (event.pointerId !== pointerId) return;
    drags ||= Math.hypot(clientX - x, clientY - y) >= threshold;
    const place = drags ? nearestPlace(area, { tile, x, y }, clientX, clientY) : null;
    // A mouse may have been let go outside of the window.
    if (event.buttons > 0) {
      if (!drags) return;
      tile.dataset.dragged = '';
      tile.style.translate = `${clientX - x}px ${clientY - y}px`;
      markPlace(area, place);
      return;
    }
    end.abort();
    if (drags && event.type === 'pointerup') onDrop(place?.dataset.place);
    tile.style.removeProperty('translate');
    tile.removeAttribute('data-dragged');
    markPlace(area, null);
  };
  for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
    addEventListener(type, follow, { signal: end.signal });
  }
}

const placesIn = (area: HTMLElement) => [...area.querySelectorAll<HTMLElement>('[data-place]')];

function markPlace(area: HTMLElement, place: HTMLElement | null): void {
  for (const each of placesIn(area)) each.toggleAttribute('data-aimed', each === place);
}

interface Drag {
  readonly tile: HTMLElement;
  /** Where it was picked up. */
  readonly x: number;
  readonly y: number;
}

function nearestPlace(area: HTMLElement, drag: Drag, x: number, y: number): HTMLElement | null {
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
