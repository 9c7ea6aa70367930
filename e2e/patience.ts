import { delay, secondTap } from '../src/base/timing.ts';

/** For how many milliseconds a walk waits for each thing. On a busy machine a start of the app can take twenty seconds. */
export const patience = 30_000;

let lastClick = -secondTap;

/**
 * Has clicks come as far apart as those of a user who looks first. On a quick machine the app would take some for the second
 * tap of a child, and drop them. Walks that mean one use `dblclick`.
 */
export async function clickWithCare(click: () => Promise<void>): Promise<void> {
  await delay(Math.max(0, lastClick + secondTap - performance.now()));
  await click();
  lastClick = performance.now();
}

/** Tries until it works, as a user does: what is wanted may still be on its way, or lie under something that leaves. */
export async function insist<T>(work: () => Promise<T>): Promise<T> {
  for (const end = Date.now() + patience; ; await delay(100)) {
    try {
      return await work();
    } catch (error) {
      if (Date.now() > end) throw error;
    }
  }
}
