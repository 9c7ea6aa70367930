import { useCallback, useEffect, useRef, useState, type RefObject } from 'react';
import { Visits, type Visit } from '../base/visits';
import { followScroll } from '../ui/follow-scroll';
import { fennostradaLevels, type FennostradaLevel } from './reading-level';

interface LevelPlaces {
  readonly list: HTMLElement;
  /** The bar with the tabs, which stays at the top of the list. */
  readonly tabs: HTMLElement;
}

const sectionTop = ({ list }: LevelPlaces, level: FennostradaLevel) =>
  list.querySelector(`[data-level="${level}"]`)?.getBoundingClientRect().top ?? Infinity;

/** Whether books lie under the tabs. */
function isRaised(places: LevelPlaces): boolean {
  return sectionTop(places, fennostradaLevels[0]) < places.tabs.getBoundingClientRect().bottom;
}

/** The last level that has reached the tabs; at the end of the list the last of all, which may be too short for that. */
function levelInView(places: LevelPlaces): FennostradaLevel | undefined {
  const { scrollTop, clientHeight, scrollHeight } = places.list;
  if (scrollTop > 0 && scrollTop + clientHeight >= scrollHeight - 1) return 'advanced';
  const line = places.tabs.getBoundingClientRect().bottom + 8;
  return fennostradaLevels.findLast((level) => sectionTop(places, level) <= line);
}

const jumpTime = 320;

/** A browser's own smooth scrolling takes seconds past a thousand books. */
function animateBookshelfScroll(list: HTMLElement, distance: number, jump: Visit): void {
  const [from, start] = [list.scrollTop, performance.now()];
  const step = () => {
    if (jump.over) return;
    const left = Math.max(0, 1 - (performance.now() - start) / jumpTime);
    list.scrollTop = from + distance * (1 - left ** 3);
    if (left > 0) requestAnimationFrame(step);
  };
  requestAnimationFrame(step);
}

/** Keeps the selected level and the position of the list in step, whichever of them the child moves. */
export function useLevelInView(scroller: RefObject<HTMLElement | null>, first: FennostradaLevel) {
  const tabs = useRef<HTMLDivElement>(null);
  const [selected, setSelected] = useState(first);
  const [raised, setRaised] = useState(false);
  // On its way to a level the list passes others, and the last one may never reach the tabs: what was
  // tapped stays selected until the child moves the list by hand.
  const jumping = useRef(false);
  const [jumps] = useState(() => new Visits());

  const withPlaces = useCallback(
    (use: (places: LevelPlaces) => void) => {
      if (scroller.current && tabs.current) use({ list: scroller.current, tabs: tabs.current });
    },
    [scroller],
  );

  useEffect(() => {
    const list = scroller.current;
    if (!list) return undefined;
    const stop = new AbortController();
    const options = { passive: true, signal: stop.signal };
    const unfollow = followScroll(list, () =>
      withPlaces((places) => {
        setRaised(isRaised(places));
        if (!jumping.current) setSelected(levelInView(places) ?? first);
      }),
    );
    const land = () => {
      jumping.current = false;
      jumps.end();
    };
    for (const byHand of ['wheel', 'touchmove', 'pointerdown', 'keydown']) {
      list.addEventListener(byHand, land, options);
    }
    return () => {
      stop.abort();
      unfollow();
    };
  }, [scroller, withPlaces, jumps, first]);

  const selectBookshelfLevel = useCallback(
    (level: FennostradaLevel, atOnce = false) =>
      withPlaces((places) => {
        const { list } = places;
        const still = atOnce || matchMedia('(prefers-reduced-motion: reduce)').matches;
        const distance = sectionTop(places, level) - list.getBoundingClientRect().top - places.tabs.offsetHeight;
        jumping.current = true;
        setSelected(level);
        const jump = jumps.begin();
        if (still) list.scrollTop += distance;
        else animateBookshelfScroll(list, distance, jump);
      }),
    [withPlaces, jumps],
  );

  return { tabs, selected, raised, selectBookshelfLevel };
}
