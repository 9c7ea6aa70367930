import { errorKind } from '../base/errors';
import { Store, type Observable } from '../base/store';
import { Visits, type Visit } from '../base/visits';
import { logWarn } from '../foundation/logger';
import type { ChatHistory } from './chat-history';
import type { SupportChatMessage } from './messages';
import type { SupportChatApiClient } from './support-chat-api-client';
import { SupportChatSse } from './support-chat-sse';

const pollingPeriod = 5_000;
/** One poll of so many also looks for what was taken back. */
const pollsPerComparison = 12;

/** One stay on the screen, and the polls that belong to it. */
interface Stay {
  readonly visit: Visit;
  polling: Promise<void> | null;
  pollAgain: boolean;
}

export interface LiveUpdatesParts {
  readonly history: ChatHistory;
  readonly client: Pick<SupportChatApiClient, 'events'>;
  /** Hears of messages that weren't there before. */
  readonly arrived: (messages: readonly SupportChatMessage[]) => void;
}

/** Keeps the history up to date while the chat is seen: by the stream of events, and by asking while that is cut. */
export class LiveUpdates {
  readonly #parts: LiveUpdatesParts;
  readonly #stream: SupportChatSse;
  readonly #live = new Store(false);
  readonly #visits = new Visits();
  #stay: Stay | null = null;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(parts: LiveUpdatesParts) {
    this.#parts = parts;
    const { history, client, arrived } = parts;
    this.#stream = new SupportChatSse(client, {
      connected: (connected) => this.#connectionChanged(connected),
      written: (message) => {
        arrived(history.add([message]));
        // The stream may have left out one before it.
        void this.pollNewerMessages();
      },
      recalled: (messageId) => history.recall(messageId),
      deleted: (messageId) => history.delete(messageId),
      changed: () => void this.pollNewerMessages(),
    });
  }

  /** Whether news arrive, by whichever way. */
  get live(): Observable<boolean> {
    return this.#live;
  }

  /** Begins anew, also when it already runs: a phone may have cut the connection without a word. */
  goChatForeground(): void {
    this.goChatBackground();
    this.#stay = { visit: this.#visits.begin(), polling: null, pollAgain: false };
    this.#startPolling();
    this.#stream.startSupportSse();
  }

  goChatBackground(): void {
    this.#visits.end();
    this.#stay = null;
    this.#stopPolling();
    this.#stream.closeSupportSse();
    this.#live.set(false);
  }

  /** Never fails. One runs at a time; who asks meanwhile gets another one right after it. */
  async pollNewerMessages(): Promise<void> {
    const stay = this.#stay;
    if (!stay || !this.#parts.history.loaded) return;
    if (stay.polling) stay.pollAgain = true;
    else stay.polling = this.#poll(stay).finally(() => (stay.polling = null));
    await stay.polling;
  }

  async #poll(stay: Stay): Promise<void> {
    const { history, arrived } = this.#parts;
    do {
      stay.pollAgain = false;
      try {
        const { fresh, more } = await history.fetchNewer();
        if (stay.visit.over) return;
        if (more) stay.pollAgain = true;
        this.#live.set(true);
        arrived(fresh);
      } catch (error) {
        if (stay.visit.over) return;
        logWarn('SupportChat', `poll_failed type=${errorKind(error)}`);
        this.#live.set(false);
      }
    } while (stay.pollAgain);
  }

  /** After a time in which nobody listened: also finds what was taken back meanwhile. */
  async #catchUp(): Promise<void> {
    const stay = this.#stay;
    const { history, arrived } = this.#parts;
    await this.pollNewerMessages();
    if (!stay || stay.visit.over || !history.loaded) return;
    try {
      const fresh = await history.compareWithNewest();
      if (!stay.visit.over) arrived(fresh);
    } catch (error) {
      logWarn('SupportChat', `comparison_failed type=${errorKind(error)}`);
    }
  }

  #connectionChanged(connected: boolean): void {
    this.#live.set(connected);
    if (!connected) return this.#startPolling();
    this.#stopPolling();
    void this.#catchUp();
  }

  #startPolling(): void {
    if (this.#timer !== undefined) return;
    let polls = 0;
    const poll = () => {
      polls += 1;
      void (polls % pollsPerComparison === 0 ? this.#catchUp() : this.pollNewerMessages());
    };
    this.#timer = setInterval(poll, pollingPeriod);
    poll();
  }

  #stopPolling(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }
}
