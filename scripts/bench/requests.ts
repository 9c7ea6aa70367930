import type { Page } from 'playwright-core';

interface Request {
  readonly name: string;
  readonly start: number;
  readonly end: number;
  readonly bytes: number;
}

async function requestsOf(page: Page, until: number): Promise<readonly Request[]> {
  const all = await page.evaluate(() =>
    [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')].map((entry) => {
      const { name, startTime: start, responseEnd: end, encodedBodySize: bytes } = entry as PerformanceResourceTiming;
      return { name: new URL(name).pathname, start, end, bytes };
    }),
  );
  return all.filter(({ end }) => end > 0 && end <= until);
}

/** Kilobytes, as they were sent, that had arrived by then. */
export async function weightOf(page: Page, until: number, kind: RegExp): Promise<number> {
  const requests = await requestsOf(page, until);
  return requests.filter(({ name }) => kind.test(name)).reduce((sum, { bytes }) => sum + bytes, 0) / 1000;
}

/** The requests that waited for one another up to the first of this kind: each began when the one before it had ended. */
export async function chainOf(page: Page, since: number, until: number, last: RegExp): Promise<readonly string[]> {
  const requests = (await requestsOf(page, until)).filter(({ name, start }) => start >= since && !name.endsWith('.svg'));
  const chain: string[] = [];
  let next = requests.find(({ name }) => last.test(name));
  while (next) {
    const { name, start } = next;
    chain.unshift(name.split('/').findLast(Boolean)?.replace(/-[\w-]{8}(?=\.\w+$)/, '') ?? 'page');
    next = requests.filter(({ end }) => end <= start).toSorted((one, other) => other.end - one.end)[0];
  }
  return chain;
}
