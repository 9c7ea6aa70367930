import { whenLifecycle } from '../platform/lifecycle';
import { SiteNotificationCenter } from './notification-center';
import type { NewsPlace } from './open-engagement';

export function newsAt(place: NewsPlace): News {
  return (place.news ??= new News(place));
}

/** All that the makers of the app have to tell one user. */
export class News {
  readonly notifications: SiteNotificationCenter;
  readonly #place: NewsPlace;

  constructor(place: NewsPlace) {
    this.#place = place;
    const { core, signs } = place;
    this.notifications = new SiteNotificationCenter(core.api);
    const { unread } = this.notifications;
    unread.state.subscribe(() =>
      signs.update((before) => ({ ...before, unreadNotifications: unread.state.get().content ?? before.unreadNotifications })),
    );
  }

  /** Looks now, and whenever something may have changed, as long as the session goes on. */
  follow(): void {
    const { session, platform, config } = this.#place.core;
    if (session.aborted) return;
    const ends = [
      whenLifecycle(platform.lifecycle, ['resumed'], () => void this.refreshUnreadCounts()),
      config.remoteConfigNotifier.subscribe(() => void this.refreshUnreadCounts({ force: true })),
    ];
    session.addEventListener('abort', () => ends.forEach((end) => end()));
    void this.refreshUnreadCounts();
  }

  /** Never fails: a number that can't be had stays as it was. */
  async refreshUnreadCounts(options?: { readonly force?: boolean }): Promise<void> {
    const { userId, session } = this.#place.core;
    if (userId === null || session.aborted) return;
    await this.notifications.refreshUnreadCount(options);
  }
}
