import { errorKind } from '../base/errors';
import { Store } from '../base/store';
import { logWarn } from '../foundation/logger';
import { whenLifecycle, type Lifecycle } from '../platform/lifecycle';
import { ChatHistory } from './chat-history';
import { LiveUpdates } from './live-updates';
import type { SupportChatMessage } from './messages';
import { OutgoingMessages } from './outgoing-messages';
import type { SupportConversationApi } from './support-conversation-api';

export interface ChatParts {
  readonly api: SupportConversationApi;
  readonly lifecycle: Lifecycle;
  /** Hears that everything was read. */
  readonly read: () => void;
  /** Asks the operators' switches again, because nobody who writes moves to another page. */
  readonly refreshSwitches: () => void;
}

const switchesPeriod = 30_000;

/** The conversation behind the chat page. It outlives the page, so that whoever comes back finds it at once. */
export class SupportChatPageController {
  readonly history: ChatHistory;
  readonly updates: LiveUpdates;
  readonly outgoing: OutgoingMessages;
  /** Answers that came while somebody was reading further up. */
  readonly unseen = new Store(0);
  /** Whether the newest messages are in view. The list that shows them tells it. */
  readonly nearLatestEnd = new Store(true);
  readonly #parts: ChatParts;

  constructor(parts: ChatParts) {
    this.#parts = parts;
    const { api } = parts;
    const arrived = (messages: readonly SupportChatMessage[]) => this.#arrived(messages);
    this.history = new ChatHistory(api, () => undefined);
    this.updates = new LiveUpdates({ history: this.history, client: api.client, arrived });
    this.outgoing = new OutgoingMessages({
      api,
      newestMessageId: () => this.history.messages[0]?.messageId ?? '0',
      poll: () => this.updates.pollNewerMessages(),
      sent: (message) => this.history.add([message]),
    });
    this.nearLatestEnd.subscribe(() => this.unseen.set(0));
  }

  /** For the time in which the page is seen. Returns the function that ends it. */
  enter(): () => void {
    const { lifecycle, refreshSwitches } = this.#parts;
    const stopWatching = [
      whenLifecycle(lifecycle, ['resumed'], () => this.updates.goChatForeground()),
      whenLifecycle(lifecycle, ['paused', 'detached'], () => this.updates.goChatBackground()),
    ];
    const timer = setInterval(refreshSwitches, switchesPeriod);
    this.updates.goChatForeground();
    void this.startSupportChatPage();
    return () => {
      stopWatching.forEach((stop) => stop());
      clearInterval(timer);
      this.updates.goChatBackground();
    };
  }

  async startSupportChatPage(): Promise<void> {
    await this.history.newest.reload();
    if (!this.history.loaded) return;
    this.outgoing.settle(this.history.messages);
    this.unseen.set(0);
    // What was written since the page was fetched, if the stream was there later.
    void this.updates.pollNewerMessages();
    await this.markConversationRead();
  }

  /** Never fails: the next message, or the next visit, tells it again. */
  async markConversationRead(): Promise<void> {
    try {
      await this.#parts.api.postConversationRead();
      this.#parts.read();
    } catch (error) {
      logWarn('SupportChat', `read_failed type=${errorKind(error)}`);
    }
  }

  #arrived(messages: readonly SupportChatMessage[]): void {
    this.outgoing.settle(messages);
    const answers = messages.filter(({ mine }) => !mine).length;
    if (answers === 0) return;
    if (!this.nearLatestEnd.get()) this.unseen.update((unseen) => unseen + answers);
    void this.markConversationRead();
  }
}
