/** Children often tap twice. A second tap within this many milliseconds counts as the same tap. */
export const secondTap = 400;

/** For so many milliseconds the app looks whether a request whose answer got lost was carried out: its user has waited already. */
export const secondLook = 10_000;

/** For this many milliseconds after a start the first page has the connection to itself. */
export const firstLook = 4_000;

/**
 * How many milliseconds ago this moment was, which `Date.now()` has given. Unlike `performance.now()` it goes on while a device
 * sleeps. A clock that has been set back since makes everything old, so that it is asked for again.
 */
export function ageOf(moment: number): number {
  const age = Date.now() - moment;
  return age < 0 ? Infinity : age;
}

/** Resolves after `milliseconds`; at once when the signal aborts. */
export function delay(milliseconds: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve();
    const done = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', done);
      resolve();
    };
    const timer = setTimeout(done, milliseconds);
    signal?.addEventListener('abort', done);
  });
}

/** The result of `work`, or a `TimeoutError` when it takes longer. The work itself goes on. */
export function withTimeout<T>(work: Promise<T>, milliseconds: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new DOMException(`No answer within ${milliseconds} ms`, 'TimeoutError')), milliseconds);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

export const isTimeout = (error: unknown): boolean => error instanceof DOMException && error.name === 'TimeoutError';
