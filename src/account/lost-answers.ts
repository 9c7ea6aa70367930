import { FormatError } from '../base/errors';
import { delay, secondLook } from '../base/timing';
import { ApiRequestError } from '../foundation/api';
import { isRefusedForGood } from '../foundation/api-errors';

/** Whether the service may have done what it was asked, although its answer never arrived. */
export function isAnswerLost(error: unknown): boolean {
  if (error instanceof FormatError) return true;
  if (!(error instanceof ApiRequestError) || error.kind === 'cancel') return false;
  return error.kind !== 'badResponse' || (error.status ?? 0) >= 500;
}

/** In milliseconds. A connection that breaks is often back in a moment. */
const pauses = [0, 1000, 3000];

async function lookAgain<T>(look: () => Promise<T | null>): Promise<T | null> {
  for (const pause of pauses) {
    await delay(pause);
    try {
      return await look();
    } catch (error) {
      if (!isAnswerLost(error)) break;
    }
  }
  return null;
}

/**
 * For requests that must not be reported as failed when the service has carried them out. If the answer to `act` gets
 * lost, `look` asks the service for the result. It returns what the answer would have said, or null when nothing was
 * done; then the call fails with the first error. With `once`, a refusal is checked in the same way: the service refuses
 * a second try of what it did the first time.
 */
export async function settle<T>(act: () => Promise<T>, look: () => Promise<T | null>, { once = false } = {}): Promise<T> {
  try {
    return await act();
  } catch (error) {
    const mayBeDone = isAnswerLost(error) || (once && isRefusedForGood(error));
    const found = mayBeDone && (await Promise.race([lookAgain(look), delay(secondLook)]));
    if (!found) throw error;
    return found;
  }
}
