import { useSyncExternalStore } from 'react';

/**
 * Whether the screen has room for two things side by side. For looks alone, write `@media (width >= 900px)`;
 * this is for pages that show something else altogether.
 */
export function useWideLayout(): boolean {
  return useSyncExternalStore(watchWidth, isWideLayout);
}

export function isWideLayout(): boolean {
  return matchMedia('(width >= 900px)').matches;
}

function watchWidth(listener: () => void): () => void {
  const media = matchMedia('(width >= 900px)');
  media.addEventListener('change', listener);
  return () => media.removeEventListener('change', listener);
}
