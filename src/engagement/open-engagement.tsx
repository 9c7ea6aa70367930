import { errorKind } from '../base/errors';
import { Store, type Observable } from '../base/store';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import { locationOf, type Location } from '../ui/addresses';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { News } from './news';

const NotificationListPage = laterPage(async () => (await import('./notification-list-page')).NotificationListPage, 'engagement');
const NotificationPage = laterPage(async () => (await import('./notification-page')).NotificationPage, 'engagement');

/** Where the news of a session stand once somebody needs them. */
export interface NewsPlace {
  readonly core: Core;
  readonly signs: Store<NewsSigns>;
  /** The place in the app to which a link leads, or null when it leads out. */
  readonly placeOfLink: (link: string) => Location | null;
  news: News | null;
}

/** What waits for the guardian. */
export interface NewsSigns {
  readonly unreadNotifications: number;
}

export interface EngagementRoom extends Room {
  readonly news: NewsPlace;
  readonly attention: Observable<boolean>;
}

/** The first page has the connection to itself. */
const firstLook = 4_000;

/** Everything but names and numbers is loaded when somebody wants to read, or has had time to begin. */
export function openEngagement(core: Core, { placeOfLink }: Pick<NewsPlace, 'placeOfLink'>): EngagementRoom {
  const signs = new Store<NewsSigns>({ unreadNotifications: 0 });
  const place: NewsPlace = { core, signs, placeOfLink, news: null };
  const timer = setTimeout(() => {
    import('./news').then(
      ({ newsAt }) => newsAt(place).follow(),
      (error: unknown) => logWarn('MeTabBadge', `news failed: ${errorKind(error)}`),
    );
  }, firstLook);
  core.session.addEventListener('abort', () => clearTimeout(timer));
  return {
    news: place,
    attention: { get: () => signs.get().unreadNotifications > 0, subscribe: signs.subscribe },
    pages: {
      notifications: page(NotificationListPage, () => ({ place })),
      notification: page(NotificationPage, ({ notificationId }) => ({ place, id: notificationId ?? '' }), {
        elsewhere: ({ notificationId }) => (/^0*[1-9]\d*$/.test(notificationId ?? '') ? null : locationOf('notifications')),
      }),
    },
  };
}
