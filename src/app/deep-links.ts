import { errorKind } from '../base/errors';
import { serviceEndpointsFor } from '../foundation/region';
import type { Links } from '../platform/links';
import { locationOf, pathOf, type Location } from '../ui/addresses';

/** The web site whose links open the app. */
export const linkHost = new URL(serviceEndpointsFor('CN').webOrigin).hostname;

const learnLinkSections = [
  'reader',
  'original-typing',
  'listening',
  'vocabulary',
  'phrases',
  'sentence-patterns',
  'grammar',
  'word-match',
  'word-spelling',
  'word-cross',
  'story-gap',
  'phrase-practice',
  'sentence-practice',
  'grammar-practice',
  'reading-comprehension',
  'practice',
];

const bookKeyPattern = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;

interface Link {
  readonly scheme: string;
  readonly host: string;
  readonly segments: readonly string[];
  readonly query: URLSearchParams;
}

/** Read by hand: the parser of a browser treats hosts of schemes it doesn't know in its own ways. */
function readLink(text: string): Link | null {
  const match = /^([a-z][a-z0-9+.-]*):(?:\/\/([^/?#]*))?([^?#]*)(?:\?([^#]*))?/i.exec(text.trim());
  if (!match) return null;
  const [, scheme = '', host = '', path = '', query = ''] = match;
  return { scheme, host, segments: path.split('/').filter(Boolean), query: new URLSearchParams(query) };
}

function withQuery(path: string, values: Readonly<Record<string, string | null>>): Location {
  const kept = Object.entries(values).filter((entry): entry is [string, string] => entry[1] !== null);
  return (kept.length === 0 ? path : `${path}?${new URLSearchParams(kept).toString()}`) as Location;
}

function resolveWidgetLink({ scheme, host, segments, query }: Link): Location | null {
  if (scheme !== 'fennostrada' || segments.length > 0) return null;
  if (host === 'widgets') return query.size === 0 ? locationOf('learningWidgets') : null;
  if (host !== 'statistics') return null;
  const target = query.get('target') ?? '';
  // Stays text: an identifier of 19 digits is more than a number can hold.
  const viewer = query.get('viewer') ?? '';
  const environment = query.get('environment') ?? '';
  const sound =
    /^(self|shared:[0-9a-fA-F-]{36})$/.test(target) &&
    /^[1-9][0-9]{0,18}$/.test(viewer) &&
    /^(production|development)$/.test(environment);
  return sound ? withQuery('/statistics', { widgetTarget: target, widgetViewer: viewer, widgetEnvironment: environment }) : null;
}

function resolveLearnLink({ scheme, host, segments, query }: Link): Location | null {
  const own = scheme.toLowerCase() === 'fennostrada' && host.toLowerCase() === 'learn';
  const web = scheme.toLowerCase() === 'https' && host.toLowerCase() === linkHost;
  const [bookKey] =
    own && segments.length === 1
      ? segments
      : web && segments.length === 3 && segments[0] === 'app' && segments[1] === 'learn'
        ? segments.slice(2)
        : [];
  if (!bookKey || bookKey.length > 128 || !bookKeyPattern.test(bookKey)) return null;
  const section = query.get('section')?.trim().toLowerCase() ?? '';
  const page = /^\d+$/.test(query.get('page') ?? '') ? Number(query.get('page')) : 0;
  return withQuery(`/learn/${bookKey}`, {
    section: learnLinkSections.includes(section) ? section : null,
    page: page >= 1 && page <= 10_000 ? String(page) : null,
  });
}

/** The place in the app that a link from outside names, or null when it names none. */
export function resolveDeepLink(text: string): Location | null {
  const link = readLink(text);
  return link && (resolveWidgetLink(link) ?? resolveLearnLink(link));
}

/** What may stand in a log line: never a value of the query. */
export function describeLinkForLog(text: string): string {
  const link = readLink(text);
  return `scheme=${link?.scheme || 'none'} host=${link?.host || 'none'} segments=${link?.segments.length ?? 0}`;
}

interface DeepLinkLog {
  debug(message: string): void;
  warn(message: string, error: unknown): void;
}

/** Opens the link that started the app, then those that arrive. Returns the function that stops it. */
export function startDeepLinks(links: Links, go: (location: string) => void, log: DeepLinkLog): () => void {
  const dispatchDeepLink = (link: string) => {
    const location = resolveDeepLink(link);
    if (location === null) return log.debug(`ignored: ${describeLinkForLog(link)}`);
    log.debug(`go: ${pathOf(location)}`);
    go(location);
  };
  let stop: (() => void) | undefined;
  let stopped = false;
  void links
    .initial()
    .then((link) => {
      if (link === null || stopped) return;
      log.debug(`initial link received: ${describeLinkForLog(link)}`);
      dispatchDeepLink(link);
    })
    .catch((error: unknown) => log.warn(`getInitialLink failed: ${errorKind(error)}`, error))
    .then(() => {
      if (stopped) return;
      stop = links.subscribe((link) => {
        log.debug(`runtime link received: ${describeLinkForLog(link)}`);
        dispatchDeepLink(link);
      });
    });
  return () => {
    stopped = true;
    stop?.();
  };
}
