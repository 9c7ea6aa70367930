/**
 * One window works with this device's records at a time. The newest one takes over; the older one hears
 * of it, finishes what it is writing and steps back.
 */
export interface Instance {
  /** Resolves when this window may work. `lost` runs when another window has taken over. */
  takeOver(finish: () => Promise<void>, lost: () => void): Promise<void>;
}

const lockName = 'fennostrada-instance';

/** How long the older window may take to finish before the new one goes on without waiting. */
const patience = 1500;

export function browserInstance(): Instance {
  return {
    takeOver(finish, lost) {
      const channel = new BroadcastChannel(lockName);
      channel.postMessage('take-over');
      let state: 'waiting' | 'working' | 'over' = 'waiting';
      const end = () => {
        if (state === 'over') return;
        state = 'over';
        channel.close();
        lost();
      };
      return new Promise<void>((ready, refused) => {
        const hold = () =>
          new Promise<void>((release) => {
            state = 'working';
            channel.onmessage = () => {
              end();
              void finish().finally(release);
            };
            ready();
          });
        const request = (options: LockOptions) => navigator.locks.request(lockName, options, hold);
        request({ signal: AbortSignal.timeout(patience) })
          // A window that hangs doesn't answer: its lock is taken from it.
          .catch((error: unknown) => (state === 'waiting' ? request({ steal: true }) : Promise.reject(error)))
          .catch((error: unknown) => (state === 'waiting' ? refused(error) : end()));
      });
    },
  };
}
