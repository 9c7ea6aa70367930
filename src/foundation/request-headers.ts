import type { HeaderStep } from './api-client';

export function acceptLanguage(languageTag: () => string): HeaderStep {
  return (headers) => headers.set('Accept-Language', languageTag());
}

/** Tells which app on which device asks. A device that can't describe itself may ask all the same. */
export function clientInformation(load: () => Promise<Readonly<Record<string, string>>>): HeaderStep {
  return async (headers) => {
    const information = await load().catch(() => ({}));
    for (const [name, value] of Object.entries(information)) headers.set(name, value);
  };
}

/**
 * Tells with a sign-in where the days of the new learner's statistics begin and end. For the GLOBAL region,
 * whose users live in many time zones, and only once the guardian has agreed to its policy.
 */
export function statisticsTimeZone(timeZone: () => string, hasAcceptedCurrentPolicy: () => boolean): HeaderStep {
  return (headers, { method, path }) => {
    if (method !== 'POST' || path !== '/api/auth/social/login' || !hasAcceptedCurrentPolicy()) return;
    const name = timeZone();
    if (isStatisticsTimeZone(name)) headers.set('X-Statistics-Time-Zone', name);
  };
}

/** Whether the service can count days by this zone: UTC or a place, known to the device's own time-zone data. */
function isStatisticsTimeZone(name: string): boolean {
  if (name.length > 64 || name.startsWith('SystemV/') || (name !== 'UTC' && !name.includes('/'))) return false;
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone: name }));
  } catch {
    return false;
  }
}
