import { useEffect, useEffectEvent } from 'react';

/**
 * Does this when the connection is back, as long as the page is seen: for what has failed without one. It may also be back when
 * the user is, who has signed in to the network of a hotel meanwhile.
 * `isNew` says that the connection was lost since the last time.
 */
export function useWhenOnline(work: (isNew: boolean) => unknown): void {
  const run = useEffectEvent(work);
  useEffect(() => {
    let isNew = false;
    const back = ({ type }: Event) => {
      isNew ||= type === 'online';
      if (document.hidden) return;
      run(isNew);
      isNew = false;
    };
    const chances = ['online', 'visibilitychange'];
    for (const chance of chances) addEventListener(chance, back);
    return () => {
      for (const chance of chances) removeEventListener(chance, back);
    };
  }, []);
}
