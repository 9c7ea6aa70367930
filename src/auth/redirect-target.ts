import { locationOf, pathOf, type Location } from '../ui/addresses';

/**
 * The remembered place to return to after a sign-in, or null when the value could lead out of the app.
 * Read by hand: a browser takes "/\host" and "/<tab>/host" for addresses of another site.
 */
export function safeRedirectTarget(value: string | null | undefined): Location | null {
  const target = value?.trim();
  if (!target || !target.startsWith('/') || target.startsWith('//')) return null;
  // oxlint-disable-next-line no-control-regex -- control characters are what is looked for
  if (/[\u0000-\u0020\u007f\\]/.test(target)) return null;
  if (/%(?![0-9a-f]{2})/i.test(target)) return null;
  // After a sign-in, the user is not sent back to a page for signing in.
  return isAuthenticationPath(pathOf(target)) ? null : (target as Location);
}

export function normalizeLocation(value: string | null | undefined): Location {
  return safeRedirectTarget(value) ?? locationOf('bookshelf');
}

/** The sign-in page, with the place to return to if that is a safe one. */
export function loginLocationWithRedirect(redirect: string | null | undefined): Location {
  return locationOf('login', { redirect: safeRedirectTarget(redirect) });
}

export function isLoginPath(path: string): boolean {
  return isWithin(path, '/login');
}

function isAuthenticationPath(path: string): boolean {
  return isLoginPath(path) || isWithin(path, '/auth/callback');
}

function isWithin(path: string, folder: string): boolean {
  return path === folder || path.startsWith(`${folder}/`);
}
