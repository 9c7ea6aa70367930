import type { ServiceEnvironment } from '../foundation/environment';
import { staticMediaHost, type ServiceRegion } from '../foundation/region';
import { isLoopbackHost, tryParseUri } from '../foundation/urls';

/** The name of a recording or picture within a book, to be signed before it can be fetched. */
export function isAssetRef(value: string): boolean {
  return /^assets\/[A-Za-z0-9][A-Za-z0-9._/-]{0,248}$/.test(value) && !value.includes('..') && !value.includes('//');
}

/**
 * A development service calls itself "localhost", which on a phone means the phone: its media come from
 * where its answers come from. So do the pictures that have a host of their own in production.
 */
export function rewriteLoopbackMediaUrl(address: string, environment: ServiceEnvironment, region: ServiceRegion): string {
  if (environment.isProduction) return address;
  const url = tryParseUri(address);
  if (url?.origin === `https://${staticMediaHost}`) {
    return environment.resolveApiBaseUrl(region) + url.pathname + url.search;
  }
  if (!url || !/^https?:$/.test(url.protocol) || !isLoopbackHost(url.hostname) || url.username || url.password) return address;
  const service = tryParseUri(environment.resolveApiBaseUrl(region).trim());
  if (
    !service ||
    !/^https?:$/.test(service.protocol) ||
    isLoopbackHost(service.hostname) ||
    service.username ||
    service.password
  ) {
    return address;
  }
  url.hostname = service.hostname;
  return url.href;
}

/** Where a picture or recording lies that needs no signature: its own address, or its place below `base`. */
export function resolveMediaUrl(base: string, reference: string | null, reachable: (address: string) => string): string | null {
  const wanted = reference?.trim();
  if (!wanted) return null;
  const own = tryParseUri(wanted);
  if (own) return reachable(own.href);
  const root = base.trim().replace(/([^/])$/, '$1/');
  return URL.canParse(wanted, root) ? reachable(new URL(wanted, root).href) : wanted;
}
