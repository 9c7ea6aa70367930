import { useSyncExternalStore } from 'react';

/** Whole seconds until a time given as `performance.now()` counts; the component draws again with each. */
export function useSecondsLeft(until: number): number {
  // Counted from the clock, because the timers of a page in the background are slow, and users leave to read the message.
  return useSyncExternalStore(everySecond, () => Math.max(0, Math.ceil((until - performance.now()) / 1000)));
}

function everySecond(listener: () => void): () => void {
  const timer = setInterval(listener, 1000);
  return () => clearInterval(timer);
}
