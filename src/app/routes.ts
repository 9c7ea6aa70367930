import { isLoginPath, loginLocationWithRedirect, normalizeLocation } from '../auth/redirect-target';
import { findAddress, locationOf, pathOf, queryOf, type AddressName, type Location } from '../ui/addresses';
import { mainTabDestinations } from '../ui/main-tab-frame';
import type { PageOf, RoomPages } from '../ui/room';
import type { Destination } from './page-stack';

interface Visitor {
  readonly signedIn: boolean;
  readonly pages: RoomPages;
}

/** The page of a location with the values that it gets, or null when there is none. */
export function findPage(location: string, opened: unknown, pages: RoomPages) {
  const found = findAddress(location, opened);
  // Each page is kept under the name whose values it takes.
  const page = found && (pages[found.name] as PageOf<AddressName> | undefined);
  return page ? { ...found, page } : null;
}

/** Where a user who asks for `location` is sent instead, or null when the page may open. */
function appRedirect(location: string, opened: unknown, { signedIn, pages }: Visitor): Location | null {
  // The address under which books are shared.
  if (/^\/app\/learn\/[^/]+$/.test(pathOf(location))) return location.slice('/app'.length) as Location;
  const found = findPage(location, opened, pages);
  const audience = found?.page.for;
  // A user who comes back from a provider's page may be signed in, and have proved who they are.
  if (signedIn && (audience === 'guests' || (audience !== 'everybody' && isLoginPath(pathOf(location))))) {
    return normalizeLocation(queryOf(location).get('redirect'));
  }
  if (!signedIn && !audience) return loginLocationWithRedirect(location);
  return found?.page.elsewhere?.(found.received) ?? null;
}

/** Follows redirects to the end; a location that is sent around in circles stays where the limit found it. */
function followRedirects(location: string, opened: unknown, visitor: Visitor): string {
  let current = location;
  for (let sent = 0; sent < 5; sent += 1) {
    const next = appRedirect(current, sent === 0 ? opened : undefined, visitor);
    if (next === null) return current;
    current = next;
  }
  return current;
}

/** What lies under a page that was opened from outside. Under all others but the main ones lies "Me". */
const pageBelow: { readonly [N in AddressName]?: 'bookshelf' | 'wordbook' | 'accountSecurity' | 'notifications' | 'promotions' } =
  {
    book: 'bookshelf',
    word: 'wordbook',
    phone: 'accountSecurity',
    notification: 'notifications',
    promotion: 'promotions',
  };

/** The page that a user who asks for `location` sees: the same key is the same page at another address. */
export function destinationOf(location: string, opened: unknown, visitor: Visitor): Destination {
  const found = followRedirects(location, opened, visitor);
  const page = findPage(found, undefined, visitor.pages);
  const main = mainTabDestinations.some((name) => name === page?.name);
  const below = main || !page ? 'bookshelf' : (pageBelow[page.name] ?? 'me');
  const first = page?.name === 'bookshelf' || page?.page.for !== undefined || !visitor.signedIn;
  return {
    location: found,
    key: pathOf(found),
    main,
    before: first ? null : destinationOf(locationOf(below), undefined, visitor),
  };
}
