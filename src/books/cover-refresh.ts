import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';
import type { CatalogBook } from './catalog';

/** For so many milliseconds the books count as new: a little less than the time for which the service signs an address. */
export const freshFor = 9 * 60_000;

/** Whether the addresses of these covers stop working after a while. */
export function hasSignedCoverUrl(books: readonly CatalogBook[]): boolean {
  return books.some(({ coverUrl }) => URL.canParse(coverUrl) && new URL(coverUrl).searchParams.has('auth_key'));
}

/** Calls `refresh` before addresses of this age end, and when the user comes back, who may have been away for longer. */
export function scheduleSignedCoverRefresh(lifecycle: Lifecycle, age: number, refresh: () => void): () => void {
  const timer = setTimeout(refresh, freshFor - age);
  const ends = [
    whenLifecycle(lifecycle, ['inactive', 'paused', 'detached'], () => clearTimeout(timer)),
    whenLifecycle(lifecycle, ['resumed'], refresh),
  ];
  return () => {
    clearTimeout(timer);
    for (const end of ends) end();
  };
}
