import { useEffect, useEffectEvent } from 'react';

/** Does this when the connection is back, as long as the page is seen: for what has failed without one. */
export function useWhenOnline(work: () => void): void {
  const run = useEffectEvent(work);
  useEffect(() => {
    const back = () => run();
    addEventListener('online', back);
    return () => removeEventListener('online', back);
  }, []);
}
