import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import type { Lifecycle } from '../platform/lifecycle';

/**
 * Whether the screen has room for two things side by side. For looks alone, write `@media (width >= 900px)`;
 * this is for pages that show something else altogether.
 */
export function useWideLayout(): boolean {
  return useSyncExternalStore(watchWidth, isWideLayout);
}

export function isWideLayout(): boolean {
  return matchMedia('(width >= 900px)').matches;
}

function watchWidth(listener: () => void): () => void {
  const media = matchMedia('(width >= 900px)');
  media.addEventListener('change', listener);
  return () => media.removeEventListener('change', listener);
}

/** Runs once, as soon as the component is on a screen that somebody looks at. */
export function useResumedOnce(lifecycle: Lifecycle, run: () => void): void {
  const runNow = useEffectEvent(run);
  const done = useRef(false);
  useEffect(() => {
    let stop: (() => void) | undefined;
    const check = () => {
      if (done.current || lifecycle.get() !== 'resumed') return;
      done.current = true;
      stop?.();
      runNow();
    };
    const frame = requestAnimationFrame(() => {
      stop = lifecycle.subscribe(check);
      check();
    });
    return () => {
      cancelAnimationFrame(frame);
      stop?.();
    };
  }, [lifecycle]);
}
