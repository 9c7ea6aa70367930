import { loadTexts } from '../l10n/texts';
import { whenLifecycle } from '../platform/lifecycle';
import { AppUpdates } from './app-updates';
import { ForegroundPrompts } from './foreground-prompts';
import { NewsAbove } from './news-above';
import { SiteNotificationCenter } from './notification-center';
import { newsTexts, type NewsPlace } from './open-engagement';

export function newsAt(place: NewsPlace): News {
  return (place.news ??= new News(place));
}

/** All that the makers of the app have to tell one user. */
export class News {
  readonly notifications: SiteNotificationCenter;
  readonly updates: AppUpdates;
  readonly prompts: ForegroundPrompts;
  readonly #place: NewsPlace;

  constructor(place: NewsPlace) {
    this.#place = place;
    const { core, signs, support } = place;
    this.notifications = new SiteNotificationCenter(core.api);
    this.updates = new AppUpdates(core, place.reload);
    this.prompts = new ForegroundPrompts({ core, updates: this.updates, support });
    const { unread } = this.notifications;
    unread.state.subscribe(() =>
      signs.update((before) => ({ ...before, unreadNotifications: unread.state.get().content ?? before.unreadNotifications })),
    );
    // Pages bring their own texts only. Should these fail to come now, `follow` has them.
    loadTexts(...newsTexts).then(this.#showAbove, () => undefined);
  }

  readonly #showAbove = (): void => {
    const { above, support } = this.#place;
    above.set((location) => <NewsAbove news={this} support={support} location={location} />);
  };

  /** Looks now, and whenever something may have changed, as long as the session goes on. */
  follow(): void {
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
    const newVersion = this.updates.decision !== null;
    this.#place.signs.update((before) => (before.newVersion === newVersion ? before : { ...before, newVersion }));
    if (userId === null || session.aborted) return;
    await this.notifications.refreshUnreadCount(options);
  }
}
