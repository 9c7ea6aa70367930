import { SingleFlight } from '../base/single-flight';
import { Store } from '../base/store';
import type { SupportConversation } from './messages';
import type { SupportConversationApi } from './support-conversation-api';

export type SupportUnreadSnapshot = SupportConversation;

const freshFor = 15_000;

/** How many answers of support nobody has read. */
export class SupportChatUnreadState {
  readonly count: Store<number>;
  readonly #api: Pick<SupportConversationApi, 'fetchConversation'>;
  readonly #fetching = new SingleFlight<SupportUnreadSnapshot>();
  #begun = false;
  #settings = 0;
  #last: { readonly snapshot: SupportUnreadSnapshot; readonly time: number } | null = null;

  constructor(api: Pick<SupportConversationApi, 'fetchConversation'>, count: Store<number>) {
    this.#api = api;
    this.count = count;
  }

  /** What is known already serves for a moment, unless somebody wants to know better. */
  async refreshSupportUnreadState({ bypassCache = false } = {}): Promise<SupportUnreadSnapshot> {
    if (!bypassCache && this.#last && Date.now() - this.#last.time < freshFor) return this.#last.snapshot;
    return this.#fetching.join(async () => {
      const settings = this.#settings;
      const snapshot = await this.#api.fetchConversation();
      this.#begun = true;
      // Somebody has read everything since the service counted.
      if (settings !== this.#settings) return snapshot;
      this.setSupportUnreadCount(snapshot.unreadCount);
      this.#last = { snapshot, time: Date.now() };
      return snapshot;
    });
  }

  /** The service begins a conversation when it is first asked for. */
  async ensureConversation(): Promise<void> {
    if (!this.#begun) await this.refreshSupportUnreadState();
  }

  setSupportUnreadCount(count: number): void {
    this.#settings += 1;
    const counted = Math.max(0, count);
    if (counted !== this.count.get()) this.#last = null;
    this.count.set(counted);
  }

  /** Whether there is still the same to read as when this was asked. */
  isCurrentUnreadSnapshot(snapshot: SupportUnreadSnapshot): boolean {
    return this.count.get() > 0 && this.#last !== null && unreadSnapshotKey(this.#last.snapshot) === unreadSnapshotKey(snapshot);
  }
}

/** Names what there is to read: it changes with each answer. */
export function unreadSnapshotKey({ conversationId, lastStaffMessageTime, unreadCount }: SupportUnreadSnapshot): string {
  return `${conversationId}:${lastStaffMessageTime === null ? `unread:${unreadCount}` : localTime(lastStaffMessageTime)}`;
}

/** In the device's own time and without its zone. */
function localTime(time: number): string {
  const date = new Date(time);
  return new Date(time - date.getTimezoneOffset() * 60_000).toISOString().slice(0, -1);
}
