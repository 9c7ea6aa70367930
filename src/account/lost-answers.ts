import { FormatError } from '../base/errors';
import { ApiError } from '../foundation/api';

/** Whether the service may have done what it was asked, although nobody heard of it. */
export function isAnswerLost(error: unknown): boolean {
  if (error instanceof FormatError) return true;
  if (!(error instanceof ApiError) || error.kind === 'cancel') return false;
  return error.kind !== 'badResponse' || (error.status ?? 0) >= 500;
}

/**
 * For what must not be told as failed when it was done. If the answer to `act` gets lost, `look` asks how things stand,
 * and `holds` says whether that is what was wanted; if not, the call fails as it did.
 */
export async function settle<T, Found extends T>(
  act: () => Promise<T>,
  look: () => Promise<Found>,
  holds: (found: Found) => boolean,
): Promise<T> {
  try {
    return await act();
  } catch (error) {
    if (!isAnswerLost(error)) throw error;
    const found = await look().catch(() => {
      throw error;
    });
    if (holds(found)) return found;
    throw error;
  }
}
