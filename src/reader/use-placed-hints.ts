import { useLayoutEffect, useRef, type RefObject } from 'react';
import { placeHints, type Hint } from './hint-places';

/** For a sentence in which hints (`data-hint`) follow their words: puts each under its words, where it moves no letter. */
export function usePlacedHints(shown: boolean): RefObject<HTMLSpanElement | null> {
  const sentence = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const { current: element } = sentence;
    if (!shown || !element) return undefined;
    let frame = 0;
    const place = () => placeUnderWords(element);
    const placeSoon = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(place);
    };
    place();
    const observer = new ResizeObserver(placeSoon);
    observer.observe(element);
    document.fonts.addEventListener('loadingdone', placeSoon);
    return () => {
      cancelAnimationFrame(frame);
      observer.disconnect();
      document.fonts.removeEventListener('loadingdone', placeSoon);
    };
  }, [shown]);
  return sentence;
}

interface HintOfLine extends Hint {
  readonly element: HTMLElement;
}

function placeUnderWords(sentence: HTMLElement): void {
  const column = sentence.getBoundingClientRect();
  const lines = new Map<number, HintOfLine[]>();
  for (const element of sentence.querySelectorAll<HTMLElement>('[data-hint]')) {
    const words = [...(element.previousElementSibling?.getClientRects() ?? [])];
    const last = words.at(-1);
    if (!last) continue;
    const bottom = Math.round(last.bottom - column.top);
    // Words that go on in the next line have their meaning under their end.
    const first = words.find((word) => Math.abs(word.bottom - last.bottom) < 2) ?? last;
    const centre = (first.left + last.right) / 2 - column.left;
    const hint = { element, centre, width: element.offsetWidth, height: element.offsetHeight };
    lines.set(bottom, [...(lines.get(bottom) ?? []), hint]);
  }
  const roomChanged = Array.from(lines, ([bottom, hints]) => placeUnderLine(hints, bottom, column.width));
  // More room under one line moves those below it.
  if (roomChanged.includes(true)) placeUnderWords(sentence);
}

/** True when the line must leave room for more or fewer rows than before. */
function placeUnderLine(hints: readonly HintOfLine[], bottom: number, column: number): boolean {
  const places = placeHints(hints, column);
  let room = 0;
  for (const [index, { element, height }] of hints.entries()) {
    const { left = 0, top = 0 } = places[index] ?? {};
    element.style.translate = `${left}px ${bottom + top}px`;
    room = Math.max(room, top + height);
  }
  const [{ element } = { element: null }] = hints;
  const line = element?.parentElement;
  if (!element || !line) return false;
  const rows = String(Math.round(room / Number.parseFloat(getComputedStyle(element).lineHeight)));
  if ((line.style.getPropertyValue('--hint-rows') || '1') === rows) return false;
  line.style.setProperty('--hint-rows', rows);
  return true;
}
