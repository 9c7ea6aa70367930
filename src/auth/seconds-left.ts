import { useSyncExternalStore } from 'react';

/** Whole seconds until `left()`, in milliseconds, is nothing; the component draws again with each. */
export function useSecondsLeft(left: () => number): number {
  // Asked each time, because the timers of a page in the background are slow, and users leave to read the message.
  return useSyncExternalStore(everySecond, () => Math.max(0, Math.ceil(left() / 1000)));
}

function everySecond(listener: () => void): () => void {
  const timer = setInterval(listener, 1000);
  return () => clearInterval(timer);
}
