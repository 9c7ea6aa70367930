import { whenLifecycle } from '../platform/lifecycle';
import type { Platform } from '../platform/platform';

/** Resolves when the connection or the user is back: what has failed may work then. It also resolves when the signal aborts. */
export function nextChance({ device, lifecycle }: Pick<Platform, 'device' | 'lifecycle'>, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const done = () => {
      ends.forEach((end) => end());
      resolve();
    };
    const ends = [
      device.online.subscribe(() => device.online.get() && done()),
      whenLifecycle(lifecycle, ['resumed'], done),
      () => signal.removeEventListener('abort', done),
    ];
    signal.addEventListener('abort', done);
    if (signal.aborted) done();
  });
}
