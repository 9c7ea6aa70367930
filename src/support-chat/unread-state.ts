import { SingleFlight } from '../base/single-flight';
import { Store } from '../base/store';
import type { SupportConversation } from './messages';
import type { SupportConversationApi } from './support-conversation-api';

export type SupportUnreadSnapshot = SupportConversation;

const freshFor = 15_000;

/** For a family that has never talked to support, and so has nothing to read. */
const nothing: SupportUnreadSnapshot = { conversationId: '0', unreadCount: 0, lastStaffMessageTime: null };

type UnreadApi = Pick<SupportConversationApi, 'fetchConversationOrNull' | 'ensureConversation'>;

/** How many answers of support the guardian hasn't read. */
export class SupportChatUnreadState {
  readonly count: Store<number>;
  readonly #api: UnreadApi;
  readonly #fetching = new SingleFlight<SupportUnreadSnapshot>();
  #begun = false;
  #settings = 0;
  #last: { readonly snapshot: SupportUnreadSnapshot; readonly time: number } | null = null;

  constructor(api: UnreadApi, count: Store<number>) {
    this.#api = api;
    this.count = count;
  }

  /** What is known already serves for a moment, unless the caller wants a fresh answer. */
  async refreshSupportUnreadState({ bypassCache = false } = {}): Promise<SupportUnreadSnapshot> {
    if (!bypassCache && this.#last && Math.abs(Date.now() - this.#last.time) < freshFor) return this.#last.snapshot;
    return this.#fetching.join(async () => {
      const settings = this.#settings;
      const conversation = await this.#api.fetchConversationOrNull().catch((error: unknown) => {
        // What was known is out of date by now: the next caller asks again.
        this.#last = null;
        throw error;
      });
      this.#begun ||= conversation !== null;
      const snapshot = conversation ?? nothing;
      // The guardian has read everything since the service counted.
      if (settings !== this.#settings) return snapshot;
      this.setSupportUnreadCount(snapshot.unreadCount);
      this.#last = { snapshot, time: Date.now() };
      return snapshot;
    });
  }

  async ensureConversation(): Promise<void> {
    if (!this.#begun) await this.#api.ensureConversation();
    this.#begun = true;
  }

  setSupportUnreadCount(count: number): void {
    this.#settings += 1;
    const counted = Math.max(0, count);
    if (counted !== this.count.get()) this.#last = null;
    this.count.set(counted);
  }

  /** For when support is switched off. Later calls ask the service again. */
  resetUnreadState(): void {
    this.setSupportUnreadCount(0);
    this.#last = null;
  }

  /** Whether the unread answers are still the same as in this snapshot. */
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
