import type { ComponentType, ReactNode } from 'react';
import { pathOf } from '../auth/redirect-target';
import { BookshelfPage } from '../books/bookshelf-page';
import type { Area } from '../l10n/texts';
import { lazyPage } from './lazy-page';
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

const scripts: (() => Promise<unknown>)[] = [];

// What nobody needs before the shelf stands comes in scripts of its own.
const BookLearningScreen = laterPage(
  async () => (await import('../learning/book-learning-screen')).BookLearningScreen,
  'reader',
  'learning',
  'wordbook',
  'dictionary',
);
const LoginPage = laterPage(async () => (await import('../auth/login-page')).LoginPage, 'auth', 'documents');
const SmsSignInPage = laterPage(async () => (await import('../auth/sms-sign-in-page')).SmsSignInPage, 'auth');
const LegalDocumentPage = laterPage(async () => (await import('../auth/legal-document-page')).LegalDocumentPage, 'documents');
const LegalInformationPage = laterPage(
  async () => (await import('../auth/legal-information-page')).LegalInformationPage,
  'documents',
);

const ProfilePage = laterPage(async () => (await import('../account/profile-page')).ProfilePage, 'account', 'documents');
const ParentGuidePage = laterPage(
  async () => (await import('../account/parent-guide-page')).ParentGuidePage,
  'account',
  'documents',
);
const LanguageSettingsPage = laterPage(
  async () => (await import('../account/language-settings-page')).LanguageSettingsPage,
  'account',
);
const AppInfoBlock = laterPage(async () => (await import('../account/app-info-block')).AppInfoBlock, 'account');

/** Fetches the scripts of all pages, so that each opens at once, also where the connection has ended meanwhile. */
export function fetchPagesAhead(): void {
  for (const load of scripts) void load().catch(() => undefined);
}

function laterPage<Props extends object>(load: () => Promise<ComponentType<Props>>, ...textAreas: readonly Area[]) {
  const page = lazyPage(load, ...textAreas);
  scripts.push(page.prepare);
  return page;
}

interface Route {
  /** A segment that begins with ":" is open. */
  readonly path: string;
  /** Fetches what the page needs before it is there. Whatever fails here is tried again by the page. */
  readonly prepare?: (match: Pick<RouteMatch, 'services' | 'path'>) => void;
  readonly page: (match: RouteMatch) => ReactNode;
}

const routes: readonly Route[] = [
  {
    path: '/',
    prepare: ({ services }) => void services.bookshelf.load(true),
    page: ({ services: { bookshelf, auth, platform }, query, extra }) => (
      <BookshelfPage
        bookshelf={bookshelf}
        auth={auth}
        lifecycle={platform.lifecycle}
        level={query.get('level')}
        reloadToken={typeof extra === 'number' ? extra : undefined}
      />
    ),
  },
  { path: '/wordbook', page: () => <LaterTabPage tab="wordbook" /> },
  { path: '/dictionary', page: () => <LaterTabPage tab="dictionary" /> },
  { path: '/statistics', page: () => <LaterTabPage tab="statistics" /> },
  {
    path: '/learn/:bookKey',
    prepare({ services, path }) {
      BookLearningScreen.prepare().catch(() => undefined);
      document.fonts.load('1em FennostradaStory').catch(() => undefined);
      services.learning.reader.documents.fetchAhead(path.bookKey ?? '');
    },
    page: ({ services, path, query }) => (
      <BookLearningScreen
        services={services.learning}
        bookKey={path.bookKey ?? ''}
        section={query.get('section')}
        page={/^\d+$/.test(query.get('page') ?? '') ? Number(query.get('page')) : null}
      />
    ),
  },
  {
    path: '/login',
    page: ({ services, query }) => <LoginPage services={services.signIn} redirect={query.get('redirect')} />,
  },
  {
    path: '/login/sms',
    page: ({ services, query, extra }) => (
      <SmsSignInPage services={services.signIn} redirect={query.get('redirect')} extra={extra} />
    ),
  },
  {
    path: '/me',
    page: ({ services: { userProfile, auth, platform, installation } }) => (
      <ProfilePage userProfile={userProfile} auth={auth} app={platform.device.app} region={installation.region} />
    ),
  },
  {
    path: '/me/parent-guide',
    page: ({ services: { api, platform } }) => <ParentGuidePage api={api} openExternally={platform.links.openExternally} />,
  },
  {
    path: '/language',
    page: ({ services: { appLanguage, content, installation } }) => (
      <LanguageSettingsPage appLanguage={appLanguage} content={content} region={installation.region} />
    ),
  },
  {
    path: '/terms',
    page: ({ services: { installation, platform } }) => (
      <LegalDocumentPage region={installation.region} document="terms" openExternally={platform.links.openExternally} />
    ),
  },
  {
    path: '/privacy',
    page: ({ services: { installation, platform } }) => (
      <LegalDocumentPage region={installation.region} document="privacy" openExternally={platform.links.openExternally} />
    ),
  },
  {
    path: '/legal',
    page: ({ services: { installation, platform } }) => (
      <LegalInformationPage region={installation.region} openExternally={platform.links.openExternally}>
        <AppInfoBlock
          app={platform.device.app}
          region={installation.region}
          store={installation.distribution.store}
          production={installation.environment.isProduction}
        />
      </LegalInformationPage>
    ),
  },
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

/** The page of a location, for the stack: the same key is the same page at another address. */
export function destinationOf(location: string): Destination {
  return { location, key: pathOf(location) };
}

function findRoute(location: string) {
  for (const route of routes) {
    const path = matchRoute(route, location);
    if (path) return { route, path };
  }
  return null;
}

/** For a signed-in user who is about to see the page of this location. */
export function prepareRoute(location: string, services: Services): void {
  const found = findRoute(location);
  found?.route.prepare?.({ services, path: found.path });
}

export function renderRoute(location: string, extra: unknown, services: Services): ReactNode {
  const found = findRoute(location);
  if (!found) return <LaterPage />;
  const query = new URLSearchParams(location.slice(pathOf(location).length));
  return found.route.page({ services, path: found.path, query, extra });
}
