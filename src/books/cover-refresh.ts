import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';
import type { CatalogBook } from './catalog';

/** A little less than the time for which the service signs an address. */
const freshFor = 9 * 60_000;

/** Whether the addresses of these covers stop working after a while. */
export function hasSignedCoverUrl(books: readonly CatalogBook[]): boolean {
  return books.some(({ coverUrl }) => URL.canParse(coverUrl) && new URL(coverUrl).searchParams.has('auth_key'));
}

/** Calls `refresh` before the addresses end, and when the user comes back, who may have been away for longer. */
export function scheduleSignedCoverRefresh(lifecycle: Lifecycle, refresh: () => void): () => void {
  const timer = setTimeout(refresh, freshFor);
  const ends = [
    whenLifecycle(lifecycle, ['inactive', 'paused', 'detached'], () => clearTimeout(timer)),
    whenLifecycle(lifecycle, ['resumed'], refresh),
  ];
  return () => {
    clearTimeout(timer);
    for (const end of ends) end();
  };
}
