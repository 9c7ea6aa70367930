import { useRef, useState } from 'react';
import { useMessenger } from '../ui/messenger-view';
import { accountErrorText, isCancellation } from './account-errors';

export type AccountAction = ReturnType<typeof useAccountAction>;

/** Runs one change to the account at a time, and reports that it is done or why it failed. */
export function useAccountAction() {
  const { showSnackMessage, showToast } = useMessenger();
  const [busy, setBusy] = useState(false);
  const running = useRef(false);

  /** `handle` may take care of a failure in its own way. */
  async function run(work: () => Promise<unknown>, done?: string, handle?: (error: unknown) => boolean): Promise<void> {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await work();
      if (done) showSnackMessage(done, { tone: 'success', replace: true });
    } catch (error) {
      if (!isCancellation(error) && !handle?.(error)) showToast(accountErrorText(error), { tone: 'error' });
    } finally {
      running.current = false;
      setBusy(false);
    }
  }
  return { busy, run };
}
