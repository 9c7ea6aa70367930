import type { HeaderStep } from './api-client';
import { isStatisticsTimeZone } from './statistics-time-zone';

export function acceptLanguage(languageTag: () => string): HeaderStep {
  return (headers) => headers.set('Accept-Language', languageTag());
}

/** Adds which app and which device send the request. When the device can't be described, the request goes out without that. */
export function addClientInfoHeaders(load: () => Promise<Readonly<Record<string, string>>>): HeaderStep {
  return async (headers) => {
    const information = await load().catch(() => ({}));
    for (const [name, value] of Object.entries(information)) headers.set(name, value);
  };
}

/**
 * Adds the time zone to a sign-in. By it the service counts the days in the new learner's statistics. Only for the GLOBAL
 * region, whose users live in many time zones, and only once the guardian has agreed to its policy.
 */
export function statisticsTimeZone(timeZone: () => string, hasAcceptedCurrentPolicy: () => boolean): HeaderStep {
  return (headers, { method, path }) => {
    if (method !== 'POST' || path !== '/api/auth/social/login' || !hasAcceptedCurrentPolicy()) return;
    const name = timeZone();
    if (isStatisticsTimeZone(name)) headers.set('X-Statistics-Time-Zone', name);
  };
}
