import { ifReadable, object, positiveInteger } from '../base/json';
import { ageOf } from '../base/timing';
import { ApiRequestError } from '../foundation/api';

/** How long the service takes no further request for a code. */
const pauseBetweenCodes = 60_000;

/** For how many milliseconds it takes none yet. `sentAt` is when the last one was sent, as `Date.now()` counts. */
export const pauseLeft = (sentAt: number): number => pauseBetweenCodes - ageOf(sentAt);

/** What the service adds to its refusal when the last code is still new: the seconds until it sends another. */
const refusedAsNew = ifReadable(object({ data: object({ nextCodeIn: positiveInteger }) }));

/**
 * Asks for a code, and gives when it was sent. While the service sends no other, the last one will do: it may have come although
 * the answer to its request got lost, or the page was opened anew.
 */
export async function requestCode(ask: () => Promise<unknown>): Promise<number> {
  try {
    await ask();
    return Date.now();
  } catch (error) {
    const refusal = error instanceof ApiRequestError ? refusedAsNew(error.body) : null;
    if (!refusal) throw error;
    return Date.now() + refusal.data.nextCodeIn * 1000 - pauseBetweenCodes;
  }
}
