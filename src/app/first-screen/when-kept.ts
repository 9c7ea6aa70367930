import { useEffect, useRef, type RefObject } from 'react';
import type { Observable } from '../../base/store';
import { delay } from '../../base/timing';
import type { FirstScreens } from '../../platform/first-screens';
import type { Platform } from '../../platform/platform';
import { isPictureComing } from '../../ui/pictures-on-screen';
import type { PageEntry } from '../page-stack';
import type { OpenHouse } from '../session-rooms';

/** A page is kept once a child has looked at it for this many milliseconds. Tries count when its pictures have come. */
const pause = 1_000;
const looks = 10;

/**
 * Keeps the shelf and the first pages of books as they are seen in this element, so that the next start can show them
 * before the app runs. A book isn't kept after a tap in it, because what the child changed there doesn't last.
 */
export function useFirstScreen(
  entries: readonly PageEntry[],
  house: Observable<OpenHouse>,
  screens: FirstScreens,
): RefObject<HTMLDivElement | null> {
  const pages = useRef<HTMLDivElement>(null);
  const changed = useRef<string>(undefined);
  useEffect(() => {
    const id = entries.at(-1)?.id;
    const left = new AbortController();
    const look = async (): Promise<boolean> => {
      const { pathname } = location;
      if (!pages.current || (pathname !== '/' && !pathname.startsWith('/learn/'))) return false;
      const { keepFirstScreen } = await import('./keep');
      // The script may have taken its time, and the pages of guardians are not kept.
      if (pathname !== location.pathname || changed.current === id) return false;
      const { userId, session } = house.get();
      const still = () => house.get().session === session && !session.aborted;
      return userId !== null && keepFirstScreen(pages.current, screens, userId, still);
    };
    const tapped = () => {
      if (location.pathname !== '/') changed.current = id;
    };
    pages.current?.addEventListener('click', tapped, { capture: true, signal: left.signal });
    const keep = async () => {
      for (let tries = 0; tries < looks; tries += isPictureComing() ? 0 : 1) {
        await delay(pause, left.signal);
        if (left.signal.aborted || (await look())) return;
      }
    };
    // If a page can't be kept, the next start shows it only when the app runs.
    keep().catch(() => undefined);
    return () => left.abort();
  }, [entries, house, screens]);
  return pages;
}

/**
 * Forgets the pages that the next start would show first, as soon as they are another user's or speak another language.
 * Other changes of their look need nothing here, because the app keeps a page whenever it is seen again. Only a lasting
 * choice that is made in a book itself must call `firstScreens.clear()`, because nothing is kept after a tap there.
 */
export function forgetFirstScreens(
  { firstScreens }: Platform,
  house: Observable<OpenHouse>,
  languages: () => string,
  choices: readonly Observable<unknown>[],
): void {
  // At once: the records are removed up to a few seconds later, and a start in between must not show the last user's
  // page. Also at a start: a browser that was killed may bring back what a sign-out had removed minutes before.
  house.subscribe(() => firstScreens.clear(house.get().userId ?? undefined));
  let spoken = languages();
  for (const choice of choices) {
    // The stores also notify when nothing has changed.
    choice.subscribe(() => {
      if (languages() !== spoken) firstScreens.clear();
      spoken = languages();
    });
  }
}
