import { lazy, type ReactNode } from 'react';
import { pathOf } from '../auth/redirect-target';
import type { Destination } from './page-stack';
import { LaterPage, LaterTabPage } from './later-pages';
import type { Services } from './services';

export interface RouteMatch {
  readonly services: Services;
  /** The parts of the path that the route leaves open. */
  readonly path: Readonly<Record<string, string>>;
  readonly query: URLSearchParams;
  /** What the page was opened with, beside its address. */
  readonly extra: unknown;
}

// What nobody needs before the shelf stands comes in scripts of its own.
const BookLearningScreen = lazy(async () => ({
  default: (await import('../learning/book-learning-screen')).BookLearningScreen,
}));

interface Route {
  /** A segment that begins with ":" is open. */
  readonly path: string;
  /** The page that lies below, also when this one is opened by its address. */
  readonly below?: string;
  readonly page: (match: RouteMatch) => ReactNode;
}

const routes: readonly Route[] = [
  { path: '/', page: () => <LaterTabPage tab="bookshelf" /> },
  { path: '/wordbook', page: () => <LaterTabPage tab="wordbook" /> },
  { path: '/dictionary', page: () => <LaterTabPage tab="dictionary" /> },
  { path: '/statistics', page: () => <LaterTabPage tab="statistics" /> },
  {
    path: '/learn/:bookKey',
    page: ({ services, path, query }) => (
      <BookLearningScreen
        services={services.learning}
        bookKey={path.bookKey ?? ''}
        section={query.get('section')}
        page={/^\d+$/.test(query.get('page') ?? '') ? Number(query.get('page')) : null}
      />
    ),
  },
  { path: '/me', page: () => <LaterTabPage tab="me" /> },
];

function matchRoute(route: Route, location: string): Readonly<Record<string, string>> | null {
  const wanted = route.path.split('/');
  const given = pathOf(location).split('/');
  if (wanted.length !== given.length) return null;
  const path: Record<string, string> = {};
  for (const [index, segment] of wanted.entries()) {
    const value = given[index] ?? '';
    if (!segment.startsWith(':')) {
      if (segment !== value) return null;
    } else if (value === '') {
      return null;
    } else {
      path[segment.slice(1)] = decodeSegment(value);
    }
  }
  return path;
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

function findRoute(location: string): { readonly route: Route; readonly path: Readonly<Record<string, string>> } | null {
  for (const route of routes) {
    const path = matchRoute(route, location);
    if (path) return { route, path };
  }
  return null;
}

/** The page of a location, for the stack: the same key is the same page at another address. */
export function destinationOf(location: string): Destination {
  const found = findRoute(location);
  const below = found?.route.below;
  return {
    location,
    key: pathOf(location),
    ...(below ? { below: [{ location: below, key: below }] } : {}),
  };
}

export function renderRoute(location: string, extra: unknown, services: Services): ReactNode {
  const found = findRoute(location);
  if (!found) return <LaterPage />;
  const query = new URLSearchParams(location.slice(pathOf(location).length));
  return found.route.page({ services, path: found.path, query, extra });
}
