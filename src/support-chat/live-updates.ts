import { errorKind } from '../base/errors';
import { Store, type Observable } from '../base/store';
import { Visits, type Visit } from '../base/visits';
import { logWarn } from '../foundation/logger';
import type { ChatHistory } from './chat-history';
import type { SupportChatMessage } from './messages';
import type { SupportChatApiClient } from './support-chat-api-client';
import { SupportChatSse } from './support-chat-sse';

const pollingPeriod = 5_000;
/** One in this many polls also looks for messages that were taken back. */
const pollsPerComparison = 12;

/** One stay on the screen, and the polls that belong to it. */
interface Stay {
  readonly visit: Visit;
  polling: Promise<void> | null;
  pollAgain: boolean;
  /** Whether the stream of events runs. */
  streaming: boolean;
  /** Whether the shown messages have been checked for some that were taken back while the stream was cut. */
  compared: boolean;
}

interface LiveUpdatesParts {
  readonly history: ChatHistory;
  readonly client: Pick<SupportChatApiClient, 'events'>;
  /** Loads the newest page, if that failed when the chat was opened. */
  readonly reload: () => Promise<void>;
  /** Called with messages that weren't there before. */
  readonly arrived: (messages: readonly SupportChatMessage[]) => void;
}

/** Keeps the history up to date while the chat is seen: by the stream of events, and by polls while that is cut. */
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
        // The stream may have missed a message before this one.
        void this.pollNewerMessages();
      },
      recalled: (messageId) => history.recall(messageId),
      deleted: (messageId) => history.delete(messageId),
      changed: () => void this.pollNewerMessages(),
    });
  }

  /** Whether new messages arrive, by the stream or by polls. */
  get live(): Observable<boolean> {
    return this.#live;
  }

  /** Starts over, also when it already runs: a phone may have cut the connection without a word. */
  goChatForeground(): void {
    this.goChatBackground();
    this.#stay = { visit: this.#visits.begin(), polling: null, pollAgain: false, streaming: false, compared: false };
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

  /** Never fails. One poll runs at a time; a call during it starts another one right after. */
  async pollNewerMessages(): Promise<void> {
    const stay = this.#stay;
    if (!stay || !this.#parts.history.loaded) return;
    if (stay.polling) stay.pollAgain = true;
    else stay.polling = this.#poll(stay).finally(() => (stay.polling = null));
    await stay.polling;
  }

  /** For a request that got no answer. Polls follow until one does, also while the stream runs: it may only tell that something is new. */
  lostConnection(): void {
    if (!this.#stay) return;
    this.#stay.compared = false;
    this.#live.set(false);
    this.#startPolling();
  }

  async #poll(stay: Stay): Promise<void> {
    const { history, arrived } = this.#parts;
    do {
      stay.pollAgain = false;
      try {
        const { fresh, more } = await history.fetchNewer();
        if (stay.visit.over) return;
        arrived(fresh);
        if (more) stay.pollAgain = true;
        else if (!stay.compared) {
          // Said before the answer: when the stream is cut meanwhile, the messages have to be compared once more.
          stay.compared = true;
          arrived(await history.compareWithNewest());
          if (stay.visit.over) return;
        }
        this.#live.set(true);
      } catch (error) {
        if (stay.visit.over) return;
        logWarn('SupportChat', `poll_failed type=${errorKind(error)}`);
        this.lostConnection();
      }
    } while (stay.pollAgain);
  }

  #connectionChanged(streaming: boolean): void {
    const stay = this.#stay;
    // Another try that failed changes nothing: the polls go on meanwhile.
    if (!stay || stay.streaming === streaming) return;
    stay.streaming = streaming;
    // Messages may have been taken back while the stream was cut.
    stay.compared = false;
    this.#live.set(streaming);
    if (streaming) void this.#pollOnTime();
    else this.#startPolling();
  }

  #startPolling(): void {
    if (this.#timer !== undefined) return;
    let polls = 0;
    this.#timer = setInterval(() => {
      polls += 1;
      if (this.#stay && polls % pollsPerComparison === 0) this.#stay.compared = false;
      void this.#pollOnTime();
    }, pollingPeriod);
    void this.#pollOnTime();
  }

  async #pollOnTime(): Promise<void> {
    const { history, reload } = this.#parts;
    const { failure, loading } = history.newest.state.get();
    if (failure === null) await this.pollNewerMessages();
    else if (!loading) await reload();
    // From here on the stream brings all news.
    if (this.#stay?.streaming && this.#stay.compared) this.#stopPolling();
  }

  #stopPolling(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }
}
