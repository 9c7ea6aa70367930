import { isLoginPath, loginLocationWithRedirect, normalizeLocation, pathOf } from '../auth/redirect-target';

export interface Doors {
  readonly signedIn: boolean;
  readonly region: string;
  readonly statistics: boolean;
  readonly support: boolean;
}

const publicPaths = new Set(['/login', '/login/sms', '/login/wechat/callback', '/terms', '/privacy']);

/** Where somebody who asks for `location` is sent instead, or null when the page may open. */
function appRedirect(location: string, extra: unknown, doors: Doors): string | null {
  const path = pathOf(location);
  const query = new URLSearchParams(location.slice(path.length));
  if (doors.region !== 'CN' && path === '/login/sms') return '/login';
  if (doors.signedIn && isLoginPath(path)) return normalizeLocation(query.get('redirect'));
  if (!doors.signedIn && !publicPaths.has(path)) return loginLocationWithRedirect(location);
  if (path === '/statistics' && !doors.statistics) return '/wordbook';
  if (path === '/me/phone' && doors.region !== 'CN') return '/me/account-security';
  if ((path === '/support' || path === '/support/chat') && !doors.support) return '/me';
  if (path === '/me/notifications/detail' && extra === undefined && !/^0*[1-9]\d*$/.test(query.get('notificationId') ?? '')) {
    return '/me/notifications';
  }
  return null;
}

/** Follows redirects to the end; a location that is sent around in circles stays where the limit found it. */
export function followRedirects(location: string, extra: unknown, doors: Doors): string {
  let current = location;
  for (let sent = 0; sent < 5; sent += 1) {
    const next = appRedirect(current, sent === 0 ? extra : undefined, doors);
    if (next === null) return current;
    current = next;
  }
  return current;
}
