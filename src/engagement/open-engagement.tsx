/*
 * Builds the engagement room at once from light parts, and fetches the heavy ones later. The
 * room's pages, its attention sign and the news code all share one place object with its signs
 * store. A background task waits for a short delay or a forced update, then loads the coordinator
 * and starts it, trying again until that works or the session ends.
 */
import { errorKind } from '../base/errors';
import { Store, type Observable } from '../base/store';
import { delay, firstLook } from '../base/timing';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import { nextChance } from '../foundation/next-chance';
import { loadTexts } from '../l10n/texts';
import { locationOf } from '../ui/addresses';
import { laterPage } from '../ui/later-page';
import { page, type Room } from '../ui/room';
import type { HomeWidgetParts } from './home-widgets';
import type { NewsPlace, NewsSigns } from './notification-coordinator';
import { openHomeWidgets } from './open-home-widgets';
import { readUpdateDecision } from './release';

/**
 * The import stands inside the function, so the page's module is fetched when laterPage calls it
 * and not together with this one.
 */
const NotificationListPage = laterPage(async () => (await import('./notification-list-page')).NotificationListPage, 'engagement');
const NotificationPage = laterPage(async () => (await import('./notification-detail-view')).NotificationDetailView, 'engagement');

const PromotionCenterListPage = laterPage(
  async () => (await import('./promotion-list-page')).PromotionCenterListPage,
  'engagement',
  'account',
);
const PromotionCenterDetailPage = laterPage(
  async () => (await import('./promotion-page')).PromotionCenterDetailPage,
  'engagement',
  'account',
);

const LearningWidgetsGuidePage = laterPage(
  async () => (await import('./learning-widgets-guide-page')).LearningWidgetsGuidePage,
  'account',
);

export interface EngagementRoom extends Room {
  readonly news: NewsPlace;
  readonly attention: Observable<boolean>;
}

interface EngagementNeeds extends Pick<NewsPlace, 'placeOfLink' | 'reload' | 'support'> {
  readonly widgets: Omit<HomeWidgetParts, 'core'>;
}

/** Everything but names and numbers is loaded with the first page that needs it, or a moment after the start. */
export function openEngagement(core: Core, { widgets, ...needs }: EngagementNeeds): EngagementRoom {
  // These starting values mean nothing to report, so rows and badges have something to read before
  // the coordinator has loaded.
  const signs = new Store<NewsSigns>({ unreadNotifications: 0, newPromotions: false, newVersion: false });
  const place: NewsPlace = {
    ...needs,
    core,
    signs,
    above: new Store<ReturnType<NewsPlace['above']['get']>>(null),
    loadTexts: () => loadTexts('engagement', 'account', 'support-chat'),
    news: null,
  };
  // Not awaited, so the room is returned without waiting for the news.
  void followNews(place);
  return {
    news: place,
    above: place.above,
    sayGoodbye: openHomeWidgets({ ...widgets, core }),
    attention: { get: () => Object.values(signs.get()).some(Boolean), subscribe: signs.subscribe },
    pages: {
      learningWidgets: page(LearningWidgetsGuidePage, () => ({})),
      promotions: page(PromotionCenterListPage, () => ({ place })),
      promotion: page(PromotionCenterDetailPage, ({ activityCode }) => ({ place, activityCode })),
      notifications: page(NotificationListPage, () => ({ place })),
      notification: page(NotificationPage, ({ notificationId }) => ({ place, id: notificationId ?? '' }), {
        // Accepts a positive whole number, also with leading zeros. "0", "12a" or a missing id
        // leads to the list instead.
        elsewhere: ({ notificationId }) => (/^0*[1-9]\d*$/.test(notificationId ?? '') ? null : locationOf('notifications')),
      }),
    },
  };
}

async function followNews(place: NewsPlace): Promise<void> {
  const { session, platform } = place.core;
  // Whichever comes first ends the wait. updateIsRequired may never resolve, so the delay is what
  // lets an ordinary start go on.
  await Promise.race([delay(firstLook, session), updateIsRequired(place.core)]);
  // A successful start returns out of the loop. After a failure the loop waits for nextChance and
  // then checks the session again, so nothing is tried once that has ended.
  for (; !session.aborted; await nextChance(platform, session)) {
    try {
      const [{ newsAt }] = await Promise.all([import('./notification-coordinator'), place.loadTexts()]);
      return newsAt(place).startNotificationCoordinator();
    } catch (error) {
      logWarn('MeTabBadge', `news failed: ${errorKind(error)}`);
    }
  }
}

/** A version that may no longer be used is covered as soon as the operators say so, before a guardian begins to type. */
function updateIsRequired(core: Core): Promise<void> {
  return new Promise((resolve) => {
    const look = () => void (readUpdateDecision(core)?.forced && resolve());
    // What subscribe returns is used as the abort listener, so the subscription ends with the
    // session.
    core.session.addEventListener('abort', core.config.remoteConfigNotifier.subscribe(look));
    // The decision may already be known, and then no change would follow to report it. Resolving
    // more than once does no harm.
    look();
  });
}
