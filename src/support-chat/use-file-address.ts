import { useEffect, useState, type RefObject } from 'react';
import { useChat } from './chat-context';

/**
 * An address for a file while it is shown; null until it is there. With `place`, it is loaded when that comes near the
 * screen. What could not be loaded is asked for again when the connection is back. `load` must stay the same function for the
 * same file.
 */
export function useFileAddress(load: () => Promise<Blob>, place?: RefObject<Element | null>): string | null {
  const [address, setAddress] = useState<string | null>(null);
  const { live } = useChat().updates;
  useEffect(() => {
    let made: string | null = null;
    let over = false;
    const show = async () => {
      // A file that can't be loaded looks the same as one that is still on its way.
      const file = await load().catch(() => null);
      if (over || made || !file) return;
      made = URL.createObjectURL(file);
      setAddress(made);
    };
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        void show();
      },
      { rootMargin: '400px' },
    );
    const begin = () => {
      if (place?.current) observer.observe(place.current);
      else void show();
    };
    begin();
    const stopWatching = live.subscribe(() => {
      if (live.get() && !made) begin();
    });
    return () => {
      over = true;
      stopWatching();
      observer.disconnect();
      if (made) URL.revokeObjectURL(made);
      setAddress(null);
    };
  }, [load, place, live]);
  return address;
}
