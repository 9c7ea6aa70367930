import { errorKind } from '../base/errors';
import { logWarn } from '../foundation/logger';
import { loadTexts } from '../l10n/texts';
import { whenLifecycle } from '../platform/lifecycle';
import { AppUpdateService } from './app-update-service';
import { ForegroundPromptCoordinator } from './foreground-prompt-coordinator';
import { NewsAbove } from './news-above';
import { SiteNotificationCenter } from './notification-center';
import type { PromotionActivity } from './promotion';
import { Promotions } from './promotions';
import { newsTexts, type NewsPlace } from './open-engagement';

export function newsAt(place: NewsPlace): NotificationCoordinator {
  return (place.news ??= new NotificationCoordinator(place));
}

/** Everything that the operators tell one user: notifications, promotions, updates, and what comes up by itself. */
export class NotificationCoordinator {
  readonly notifications: SiteNotificationCenter;
  readonly promotions: Promotions;
  readonly updates: AppUpdateService;
  readonly prompts: ForegroundPromptCoordinator;
  readonly #place: NewsPlace;

  constructor(place: NewsPlace) {
    this.#place = place;
    const { core, support } = place;
    this.notifications = new SiteNotificationCenter(core.api);
    this.promotions = new Promotions(core);
    this.updates = new AppUpdateService(core, place.reload);
    this.prompts = new ForegroundPromptCoordinator({ core, updates: this.updates, support });
    this.notifications.unread.state.subscribe(this.#updateSigns);
    this.promotions.catalog.state.subscribe(this.#updateSigns);
    // The page that opens first loads only its own texts. If these fail to load now, the news is shown once they have come.
    loadTexts(...newsTexts).then(this.#showAbove, () => undefined);
  }

  readonly #showAbove = (): void => {
    const { above, support } = this.#place;
    above.set((location) => <NewsAbove news={this} support={support} location={location} />);
  };

  /** Looks now, and whenever something may have changed, as long as the session goes on. */
  startNotificationCoordinator(): void {
    const { session, platform, config } = this.#place.core;
    if (session.aborted) return;
    this.#showAbove();
    const ends = [
      whenLifecycle(platform.lifecycle, ['resumed'], () => void this.refreshUnreadCounts()),
      config.remoteConfigNotifier.subscribe(() => void this.refreshUnreadCounts({ force: true })),
    ];
    session.addEventListener('abort', () => ends.forEach((end) => end()));
    void this.refreshUnreadCounts();
    this.prompts.start();
  }

  /** Never fails: a number that can't be had stays as it was. */
  async refreshUnreadCounts(options?: { readonly force?: boolean }): Promise<void> {
    const { userId, session } = this.#place.core;
    this.#updateSigns();
    if (userId === null || session.aborted) return;
    await Promise.all([this.notifications.refreshUnreadCount(options), this.promotions.catalog.load()]);
    if (session.aborted) return;
    const { failure: countFailure } = this.notifications.unread.state.get();
    const { failure: catalogFailure } = this.promotions.catalog.state.get();
    if (countFailure !== null) logWarn('MeTabBadge', `notifications failed: ${errorKind(countFailure)}`);
    if (catalogFailure !== null) logWarn('MeTabBadge', `refreshPromotions failed: ${errorKind(catalogFailure)}`);
  }

  /** For a list that the guardian sees: from now on nothing in it is new. */
  async showPromotions(shown: readonly PromotionActivity[]): Promise<void> {
    await this.promotions.markCatalogSeen(shown);
    this.#updateSigns();
  }

  readonly #updateSigns = (): void => {
    const { signs } = this.#place;
    const before = signs.get();
    const now = {
      // A number that can't be had stays as it was.
      unreadNotifications: this.notifications.unread.state.get().content ?? before.unreadNotifications,
      newPromotions: this.promotions.hasUnseenActivePromotion,
      newVersion: this.updates.decision !== null,
    };
    if (JSON.stringify(now) !== JSON.stringify(before)) signs.set(now);
  };
}
