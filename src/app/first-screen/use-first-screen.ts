import { useEffect, useRef, type RefObject } from 'react';
import type { Observable } from '../../base/store';
import type { FirstScreens } from '../../platform/first-screens';
import type { OpenHouse } from '../session-rooms';

/** A page is looked at when a child has had a moment with it, and again while pictures are missing. */
const pause = 1_000;
const looks = 10;

/**
 * Keeps the shelf and the first pages of books as they are seen in this element, so that the next start can show
 * them before the app runs. `shown` changes with every page.
 */
export function useFirstScreen(
  shown: unknown,
  house: Observable<OpenHouse>,
  screens: FirstScreens,
): RefObject<HTMLDivElement | null> {
  const pages = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let left = looks;
    const look = async () => {
      const { pathname } = location;
      if (!pages.current || (pathname !== '/' && !pathname.startsWith('/learn/'))) return;
      const { keepFirstScreen } = await import('./keep');
      // The script may have taken its time, and the pages of guardians are not kept.
      if (pathname !== location.pathname) return;
      const { userId, session } = house.get();
      const still = () => house.get().session === session && !session.aborted;
      if (userId !== null && (await keepFirstScreen(pages.current, screens, userId, still))) left = 0;
    };
    const timer = setInterval(() => {
      left -= 1;
      if (left < 0) clearInterval(timer);
      // One that can't be kept is drawn by the app alone the next time.
      else void look().catch(() => (left = 0));
    }, pause);
    return () => clearInterval(timer);
  }, [shown, house, screens]);
  return pages;
}
