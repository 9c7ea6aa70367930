import { staticMediaHost } from '../foundation/region';
import { tryParseUri } from '../foundation/urls';

/** What texts that come from the service may show and where their links may lead. */
export interface ContentLinkPolicy {
  /** A host, or `*.` and a domain for every host below that domain. */
  readonly trustedImageHosts: ReadonlySet<string>;
  readonly allowedLinkSchemes: ReadonlySet<string>;
}

export function contentLinkPolicy(imageHosts: readonly string[], linkSchemes: readonly string[]): ContentLinkPolicy {
  const tidy = (names: readonly string[]) => new Set(names.map((name) => name.trim().toLowerCase()).filter(Boolean));
  return { trustedImageHosts: tidy(imageHosts), allowedLinkSchemes: tidy(linkSchemes) };
}

/** The policy of the whole app: pictures from our own hosts, links to the secure web. */
export function trustedContentPolicy(apiBaseUrl: string): ContentLinkPolicy {
  return contentLinkPolicy([staticMediaHost, tryParseUri(apiBaseUrl)?.hostname ?? ''], ['https']);
}

export function isTrustedImageUrl(policy: ContentLinkPolicy, address: string): boolean {
  const { scheme, authority, path } = split(address) ?? {};
  return (
    scheme === 'https' &&
    authority !== undefined &&
    path !== undefined &&
    /^[a-z0-9.-]+(?::\d*)?$/.test(authority) &&
    isTrustedContentHost(policy, authority.replace(/:.*/, '')) &&
    /\.(?:png|jpe?g|webp)$/i.test(path)
  );
}

/** True for web addresses that the policy allows, and for places inside the app ("/me"). */
export function isAllowedLinkTarget(policy: ContentLinkPolicy, address: string): boolean {
  const parts = split(address);
  if (!parts) return false;
  const { scheme, authority, path } = parts;
  if (scheme === undefined) return authority === undefined && path.startsWith('/');
  if (!policy.allowedLinkSchemes.has(scheme) || authority?.includes('@')) return false;
  return scheme !== 'https' || Boolean(authority?.replace(/:\d*$/, ''));
}

function isTrustedContentHost({ trustedImageHosts }: ContentLinkPolicy, host: string): boolean {
  if (trustedImageHosts.has(host)) return true;
  return [...trustedImageHosts].some(
    (pattern) => pattern.startsWith('*.') && host.length > pattern.length - 1 && host.endsWith(pattern.slice(1)),
  );
}

/**
 * Takes an address apart as it is written. The browser's own parser repairs too much: it drops tabs and
 * reads "/\host" as another site.
 */
function split(address: string) {
  // oxlint-disable-next-line no-control-regex -- these are what we look for
  if (/[\u0000-\u001f\u007f\\]/.test(address)) return undefined;
  const [, scheme, authority, path = ''] = /^(?:([a-z][a-z0-9+.-]*):)?(?:\/\/([^/?#]*))?([^?#]*)/i.exec(address) ?? [];
  return { scheme: scheme?.toLowerCase(), authority: authority?.toLowerCase(), path };
}

/** False for texts with HTML tags, addresses that run scripts, or addresses of the open web. */
export function isSafeRichText(text: string): boolean {
  // A tag needs a ">". The search ends at the last one, so that a long text full of "<" doesn't take forever.
  const tag = /<\s*(?:\/\s*)?[a-z]/i.test(text.slice(0, text.lastIndexOf('>') + 1));
  // "Data: 3 maggio" is no address: it means "Date:" in Italian and Portuguese.
  const script = /(?:javascript|vbscript)\s*:|data\s*:[\w,;]/i.test(text);
  return !tag && !script && !/(?:^|[^a-z0-9+.-])http:\/\//i.test(text);
}
