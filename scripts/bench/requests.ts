import type { Page } from 'playwright-core';

interface Request {
  readonly path: string;
  readonly start: number;
  readonly end: number;
  readonly bytes: number;
}

async function requestsOf(page: Page, until: number): Promise<readonly Request[]> {
  const all = await page.evaluate(() =>
    [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')].map((entry) => {
      const { name, startTime: start, responseEnd: end, encodedBodySize: bytes } = entry as PerformanceResourceTiming;
      return { path: new URL(name).pathname, start, end, bytes };
    }),
  );
  return all.filter(({ end }) => end > 0 && end <= until);
}

/** Kilobytes, as they were sent, that had arrived by then. */
export async function weightOf(page: Page, until: number, kind: RegExp): Promise<number> {
  const requests = await requestsOf(page, until);
  return requests.filter(({ path }) => kind.test(path)).reduce((sum, { bytes }) => sum + bytes, 0) / 1000;
}

/** The requests that waited for one another up to the first picture of a book: each began when the one before it had ended. */
export async function chainOf(page: Page, since: number, until: number): Promise<readonly string[]> {
  // Letters and looks are waited for by nobody.
  const requests = (await requestsOf(page, until)).filter(
    ({ path, start }) => start >= since && !/\.(css|svg|woff2)$|\/app_icon/.test(path),
  );
  const chain: string[] = [];
  let next = requests.find(({ path }) => path.startsWith('/media/'));
  while (next) {
    const { path, start } = next;
    chain.unshift(path.endsWith('.js') ? 'scripts' : start === 0 ? 'page' : (path.split('/').at(-1) ?? ''));
    next = requests.filter(({ end }) => end <= start).toSorted((one, other) => other.end - one.end)[0];
  }
  return chain;
}
