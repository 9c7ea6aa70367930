import { errorKind } from '../base/errors';
import { Store, type Observable } from '../base/store';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import { loadTexts } from '../l10n/texts';
import { whenLifecycle } from '../platform/lifecycle';
import { locationOf } from '../ui/addresses';
import { laterPage } from '../ui/later-page';
import type { Pages } from '../ui/pages';
import { page, type Room } from '../ui/room';
import type { HostPlace } from './support-hub-chat-host';

const SupportEntryPage = laterPage(async () => (await import('./support-entry-page')).SupportEntryPage, 'support-chat');
const SupportChatPage = laterPage(async () => (await import('./support-chat-page')).SupportChatPage, 'support-chat');

export interface SupportChatRoom extends Room {
  /** Answers of support that nobody has read. */
  readonly unreadCount: Observable<number>;
  readonly isSupportEntryEnabled: () => boolean;
  /** Asks for that number again. Never fails. */
  readonly refreshUnread: () => Promise<void>;
  /** Opens the chat on the page that asks. Gives the reason when that fails, else null. */
  readonly navigateToSupportFeedback: (pages: Pages) => Promise<string | null>;
}

/** The first page has the connection to itself. */
const firstLook = 4_000;

/** Everything but its pages' names and the number of unread answers is loaded when somebody wants to talk to support. */
export function openSupportChat(core: Core): SupportChatRoom {
  const { session, userId, flags, platform } = core;
  const unreadCount = new Store(0);
  const place: HostPlace = { core, unreadCount, host: null };
  const isSupportEntryEnabled = () => flags().supportEntry;
  const loadHost = async () => {
    const [{ hostAt }] = await Promise.all([import('./support-hub-chat-host'), loadTexts('support-chat')]);
    return hostAt(place);
  };
  const refreshUnread = async () => {
    if (userId === null || session.aborted) return;
    try {
      if (isSupportEntryEnabled()) await (await loadHost()).unread.refreshSupportUnreadState();
      else unreadCount.set(0);
    } catch (error) {
      logWarn('SupportChat', `background_refresh_failed type=${errorKind(error)}`);
    }
  };
  const timer = setTimeout(() => void refreshUnread(), firstLook);
  const stopLooking = whenLifecycle(platform.lifecycle, ['resumed'], () => void refreshUnread());
  session.addEventListener('abort', () => {
    clearTimeout(timer);
    stopLooking();
  });

  const door = { elsewhere: () => (isSupportEntryEnabled() ? null : locationOf('me')) };
  return {
    unreadCount,
    isSupportEntryEnabled,
    refreshUnread,
    navigateToSupportFeedback: async (pages) => (await loadHost()).navigateToSupportFeedback(pages),
    attention: { get: () => unreadCount.get() > 0, subscribe: unreadCount.subscribe },
    pages: {
      support: page(SupportEntryPage, () => ({ place }), door),
      supportChat: page(SupportChatPage, ({ opened }) => ({ place, initialText: opened }), door),
    },
  };
}
