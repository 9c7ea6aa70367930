import { useSyncExternalStore } from 'react';

/**
 * Whether the screen has room for two things side by side. For looks alone, write `@media (width >= 900px)`;
 * this is for pages that show something else altogether.
 */
export function useWideLayout(): boolean {
  return useMedia(wide);
}

/** Whether there is little height and more width, as on a phone that lies on its side. CSS asks for the same. */
export function useLowWindow(): boolean {
  return useMedia('(height < 500px) and (width >= 500px)');
}

/** Whether a user has zoomed in so far that bars which stay in sight would leave no room to read. */
export function useZoomedWindow(): boolean {
  return useMedia('(height < 320px) and (width < 500px)');
}

const wide = '(width >= 900px)';

function useMedia(query: string): boolean {
  return useSyncExternalStore(
    (listener) => {
      const media = matchMedia(query);
      media.addEventListener('change', listener);
      return () => media.removeEventListener('change', listener);
    },
    () => matchMedia(query).matches,
  );
}
