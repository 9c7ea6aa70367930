/** The path of a location without its query and fragment. */
export function pathOf(location: string): string {
  return location.split(/[?#]/, 1)[0] ?? '';
}

/**
 * The remembered place to return to after a sign-in, or null when the value could lead out of the app.
 * Read by hand: a browser takes "/\host" and "/<tab>/host" for addresses of another site.
 */
export function safeRedirectTarget(value: string | null | undefined): string | null {
  const target = value?.trim();
  if (!target || !target.startsWith('/') || target.startsWith('//')) return null;
  // oxlint-disable-next-line no-control-regex -- control characters are what is looked for
  if (/[\u0000-\u0020\u007f\\]/.test(target)) return null;
  if (/%(?![0-9a-f]{2})/i.test(target)) return null;
  const path = pathOf(target);
  // Whoever has just signed in is not sent back to where somebody signs in.
  return isLoginPath(path) || isWithin(path, '/auth/callback') ? null : target;
}

export function normalizeLocation(value: string | null | undefined): string {
  return safeRedirectTarget(value) ?? '/';
}

/** The path with the place to return to, if there is a safe one. */
export function locationWithQuery(path: string, redirect: string | null | undefined): string {
  const target = safeRedirectTarget(redirect);
  return target === null ? path : `${path}?${new URLSearchParams({ redirect: target }).toString()}`;
}

export function loginLocationWithRedirect(redirect: string | null | undefined): string {
  return locationWithQuery('/login', redirect);
}

export function isLoginPath(path: string): boolean {
  return isWithin(path, '/login');
}

function isWithin(path: string, folder: string): boolean {
  return path === folder || path.startsWith(`${folder}/`);
}
