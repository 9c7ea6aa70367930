import { delay } from '../base/timing';

/** Loading begins after `start`, to leave the connection to the first page, and when nothing has scrolled for `rest`. */
const start = 3_000;
const rest = 500;
/** After a page that didn't come, the next one is tried. */
const afterFailure = 30_000;

interface Loadable {
  load(): Promise<unknown>;
}

/**
 * Loads what is likely to be opened later: one page after another, and none while the user scrolls. On an old phone
 * each script holds up what moves, and all of them together did so for a second. What doesn't come is tried again.
 */
export async function loadPagesAhead(pages: readonly Loadable[], signal: AbortSignal): Promise<void> {
  let scrolledAt = -rest;
  const ends = new AbortController();
  signal.addEventListener('abort', () => ends.abort());
  addEventListener('scroll', () => (scrolledAt = performance.now()), { capture: true, passive: true, signal: ends.signal });
  await delay(start, signal);
  const left = [...pages];
  for (let page = left.shift(); page; page = left.shift()) {
    while (!signal.aborted && performance.now() - scrolledAt < rest) await delay(rest, signal);
    if (signal.aborted) return;
    try {
      await page.load();
    } catch {
      left.push(page);
      await delay(afterFailure, signal);
    }
  }
  ends.abort();
}
