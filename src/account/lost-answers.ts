import { FormatError } from '../base/errors';
import { ApiError } from '../foundation/api';

/** Whether the service may have done what it was asked, although nobody heard of it. */
export function isAnswerLost(error: unknown): boolean {
  if (error instanceof FormatError) return true;
  if (!(error instanceof ApiError) || error.kind === 'cancel') return false;
  return error.kind !== 'badResponse' || (error.status ?? 0) >= 500;
}

/**
 * For what must not be told as failed when it was done. If the answer to `act` gets lost, `look` asks how things stand.
 * It gives what the answer would have said, or null when the service did nothing; then the call fails as it did.
 */
export async function settle<T>(act: () => Promise<T>, look: () => Promise<T | null>): Promise<T> {
  try {
    return await act();
  } catch (error) {
    const found = isAnswerLost(error) ? await look().catch(() => null) : null;
    if (found === null) throw error;
    return found;
  }
}
