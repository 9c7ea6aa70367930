import { errorKind } from '../base/errors';
import { Store, type Observable } from '../base/store';
import { Visits, type Visit } from '../base/visits';
import { logWarn } from '../foundation/logger';
import type { ChatHistory } from './chat-history';
import type { SupportChatApiClient } from './support-chat-api-client';
import { SupportChatSse } from './support-chat-sse';

const pollingPeriod = 5_000;
/** One in this many polls also loads the newest page again. */
const pollsPerLook = 12;

/** One stay on the screen, and the polls that belong to it. */
interface Stay {
  readonly visit: Visit;
  polling: Promise<void> | null;
  pollAgain: boolean;
  /** Whether the stream of events runs. */
  streaming: boolean;
  /** So many polls are left until one also finds what was taken back while the stream was cut. */
  pollsLeft: number;
}

interface LiveUpdatesParts {
  readonly history: ChatHistory;
  readonly client: Pick<SupportChatApiClient, 'events'>;
}

/** Keeps the history up to date while the chat is seen: by the stream of events, and by polls while that is cut. */
export class LiveUpdates {
  readonly #history: ChatHistory;
  readonly #stream: SupportChatSse;
  readonly #live = new Store(false);
  readonly #visits = new Visits();
  #stay: Stay | null = null;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor({ history, client }: LiveUpdatesParts) {
    this.#history = history;
    this.#stream = new SupportChatSse(client, {
      connected: (connected) => this.#connectionChanged(connected),
      written: (message) => {
        history.add([message]);
        // The stream may have missed a message before this one.
        void this.#pollNewerMessages();
      },
      recalled: (messageId) => history.recall(messageId),
      deleted: (messageId) => history.delete(messageId),
      changed: () => void this.#pollNewerMessages(),
    });
  }

  /** Whether new messages arrive, by the stream or by polls. */
  get live(): Observable<boolean> {
    return this.#live;
  }

  /** Starts over, also when it already runs: a phone may have cut the connection without a word. */
  goChatForeground(): void {
    this.goChatBackground();
    this.#stay = { visit: this.#visits.begin(), polling: null, pollAgain: false, streaming: false, pollsLeft: 0 };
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
  async #pollNewerMessages(): Promise<void> {
    const stay = this.#stay;
    const { content, loading } = this.#history.newest.state.get();
    if (!stay || content === null || loading) return;
    if (stay.polling) stay.pollAgain = true;
    else stay.polling = this.#poll(stay).finally(() => (stay.polling = null));
    await stay.polling;
  }

  /** For a request that got no answer. Polls follow until one does, also while the stream runs: it may only tell that something is new. */
  lostConnection(): void {
    if (!this.#stay) return;
    this.#stay.pollsLeft = 0;
    this.#live.set(false);
    this.#startPolling();
  }

  async #poll(stay: Stay): Promise<void> {
    do {
      stay.pollAgain = false;
      try {
        await this.#history.fetchNewer();
        if (stay.visit.over) return;
        stay.pollsLeft -= 1;
        if (stay.pollsLeft <= 0) {
          // Said before the answer: the stream may be cut and back meanwhile.
          stay.pollsLeft = pollsPerLook;
          if (!(await this.#history.lookAgain())) stay.pollsLeft = 0;
          if (stay.visit.over) return;
        }
        // A stream that has given up finds the service again, too.
        if (!this.#live.get() && this.#stream.hasGivenUp) this.#stream.startSupportSse();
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
    this.#live.set(streaming);
    if (!streaming) return this.#startPolling();
    stay.pollsLeft = 0;
    void this.#pollOnTime();
  }

  #startPolling(): void {
    if (this.#timer !== undefined) return;
    this.#timer = setInterval(() => void this.#pollOnTime(), pollingPeriod);
    void this.#pollOnTime();
  }

  async #pollOnTime(): Promise<void> {
    await this.#pollNewerMessages();
    // From here on the stream brings all news.
    if (this.#stay?.streaming && this.#stay.pollsLeft > 0) this.#stopPolling();
  }

  #stopPolling(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }
}
