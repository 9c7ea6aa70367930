import { Loader } from '../base/loader';
import { MorePages, type ListPage } from '../base/more-pages';
import { withNewBlock } from './message-blocks';
import { compareIds, mergeMessages, recalledForm, type SupportChatMessage, type SupportMessageHistoryPage } from './messages';
import type { SupportConversationApi } from './support-conversation-api';

type LoadedMessages = ListPage<SupportChatMessage>;

/** The messages that are loaded, newest first. Each is there once, whether a request or the stream of events brought it. */
export class ChatHistory {
  readonly newest: Loader<LoadedMessages>;
  readonly older: MorePages<LoadedMessages>;
  readonly #api: Pick<SupportConversationApi, 'fetchMessagePage'>;
  readonly #forget: (message: SupportChatMessage) => void;
  /** Messages that were taken back or deleted. An answer that was on its way then must not bring them back. */
  readonly #recalled = new Set<string>();
  readonly #deleted = new Set<string>();
  /** Messages that arrived while the newest page was being loaded. */
  #early: SupportChatMessage[] = [];
  /** Everything up to this message has been fetched. What the stream brings doesn't count: it may have missed some. */
  #complete: string | null = null;

  /** `forget` drops what the device keeps of a message that was taken back or deleted. */
  constructor(api: Pick<SupportConversationApi, 'fetchMessagePage'>, forget: (message: SupportChatMessage) => void) {
    this.#api = api;
    this.#forget = forget;
    this.newest = new Loader(async () => {
      const page = await api.fetchMessagePage();
      this.#complete = null;
      this.#completeWith(page.messages);
      return this.#withOlder(this.#listOf(page));
    });
    this.older = new MorePages(
      this.newest,
      async (beforeMessageId) => this.#listOf(await api.fetchMessagePage({ beforeMessageId })),
      ({ messageId }) => messageId,
    );
    this.newest.state.subscribe(() => {
      if (this.loaded && this.#early.length > 0) this.add(this.#early);
    });
  }

  get messages(): readonly SupportChatMessage[] {
    return this.newest.state.get().content?.items ?? [];
  }

  /** False until the newest page is there, also while it is loaded again. */
  get loaded(): boolean {
    const { content, loading } = this.newest.state.get();
    return content !== null && !loading;
  }

  /** Gives those that weren't there before. */
  add(arrived: readonly SupportChatMessage[]): readonly SupportChatMessage[] {
    if (!this.loaded) {
      this.#early.push(...arrived);
      return [];
    }
    this.#early = [];
    const known = new Set(this.messages.map(({ messageId }) => messageId));
    this.#change((messages) => withNewBlock(mergeMessages(messages, this.#asTheyAreNow(arrived))));
    return this.messages.filter(({ messageId }) => !known.has(messageId));
  }

  recall(messageId: string): void {
    this.#takeBack(messageId, this.#recalled);
  }

  delete(messageId: string): void {
    this.#takeBack(messageId, this.#deleted);
  }

  /** Fetches the messages that follow the complete ones. `more` says whether the service has others after them. */
  async fetchNewer(): Promise<{ readonly fresh: readonly SupportChatMessage[]; readonly more: boolean }> {
    const before = this.#complete;
    const { messages, hasMore } = await this.#api.fetchMessagePage({ afterMessageId: before });
    this.#completeWith(messages);
    // An answer that brings nothing new but promises more must not be asked for again and again.
    return { fresh: this.add(messages), more: hasMore && this.#complete !== before };
  }

  /** Finds what was taken back or deleted while the stream of events was cut. Gives what wasn't there before. */
  async compareWithNewest(): Promise<readonly SupportChatMessage[]> {
    const before = this.messages;
    const { messages, hasMore } = await this.#api.fetchMessagePage();
    if (!this.loaded) return [];
    const there = messages.map(({ messageId }) => messageId).toSorted(compareIds);
    const [oldest] = there;
    if (oldest === undefined) {
      // Either no message is left, or the answer is damaged. A second request tells which.
      if (before.length > 0 && !hasMore) await this.newest.reload();
      if (this.messages.length === 0) before.forEach(this.#forget);
      return [];
    }
    for (const { messageId } of before) {
      if (!there.includes(messageId) && (!hasMore || compareIds(messageId, oldest) > 0)) this.delete(messageId);
    }
    for (const { messageId, recalled } of messages) if (recalled) this.recall(messageId);
    return this.add(messages);
  }

  #completeWith(messages: readonly SupportChatMessage[]): void {
    for (const { messageId } of messages) {
      if (this.#complete === null || compareIds(messageId, this.#complete) > 0) this.#complete = messageId;
    }
  }

  #listOf({ messages, hasMore, nextBeforeMessageId }: SupportMessageHistoryPage): LoadedMessages {
    const page = mergeMessages([], this.#asTheyAreNow(messages));
    const items = page.map((message, index) => (index === page.length - 1 ? { ...message, beginsBlock: true } : message));
    return { items, next: hasMore ? (nextBeforeMessageId ?? items.at(-1)?.messageId ?? null) : null };
  }

  /** Messages that were loaded before stay below the newest page, as long as none is missing between them. */
  #withOlder(page: LoadedMessages): LoadedMessages {
    const known = this.newest.state.get().content;
    const there = page.items.map(({ messageId }) => messageId);
    const oldest = known?.items.findIndex(({ messageId }) => messageId === there.at(-1)) ?? -1;
    if (!known || oldest < 0) return page;
    const left = known.items.filter(({ messageId }, index) => index > oldest || there.includes(messageId));
    return { items: withNewBlock(mergeMessages(left, page.items)), next: known.next };
  }

  #takeBack(messageId: string, fates: Set<string>): void {
    if (fates.has(messageId)) return;
    fates.add(messageId);
    const message = this.messages.find((one) => one.messageId === messageId);
    if (message) this.#forget(message);
    this.#change((messages) => this.#asTheyAreNow(messages));
  }

  #asTheyAreNow(messages: readonly SupportChatMessage[]): readonly SupportChatMessage[] {
    const isGone = (messageId: string) => this.#recalled.has(messageId) || this.#deleted.has(messageId);
    return messages
      .filter(({ messageId }) => !this.#deleted.has(messageId))
      .map((message) => {
        if (this.#recalled.has(message.messageId)) return message.recalled ? message : recalledForm(message);
        // A quote would still show what was taken back.
        return message.replyTo && isGone(message.replyTo.messageId) ? { ...message, replyTo: null } : message;
      });
  }

  #change(edit: (messages: readonly SupportChatMessage[]) => readonly SupportChatMessage[]): void {
    this.newest.change((list) => {
      const items = edit(list.items);
      return items === list.items ? list : { ...list, items };
    });
  }
}
