import { errorKind } from '../base/errors';
import { anyObject, parseJson } from '../base/json';
import { delay } from '../base/timing';
import { Visits, type Visit } from '../base/visits';
import { logWarn } from '../foundation/logger';
import { parseEventMessage, parseMessageAction, type SupportChatMessage } from './messages';
import type { SupportChatApiClient } from './support-chat-api-client';

interface SupportEvents {
  readonly connected: (connected: boolean) => void;
  readonly written: (message: SupportChatMessage) => void;
  readonly recalled: (messageId: string) => void;
  readonly deleted: (messageId: string) => void;
  /** Called when something has changed that the events don't describe. */
  readonly changed: () => void;
}

const reconnectDelay = 5_000;
const mostReconnects = 10;

/** Phones cut connections without a word: after so long without any event the stream counts as dead. */
const silenceLimit = 60_000;

/** Listens to the events of the conversation, and connects again when the connection breaks. */
export class SupportChatSse {
  readonly #client: Pick<SupportChatApiClient, 'events'>;
  readonly #events: SupportEvents;
  readonly #visits = new Visits();
  #hasGivenUp = false;

  constructor(client: Pick<SupportChatApiClient, 'events'>, events: SupportEvents) {
    this.#client = client;
    this.#events = events;
  }

  /** Whether it has failed so often that it waits to be started again. */
  get hasGivenUp(): boolean {
    return this.#hasGivenUp;
  }

  /** Connects again, and drops an earlier connection if there is one. */
  startSupportSse(): void {
    this.#hasGivenUp = false;
    void this.#listen(this.#visits.begin());
  }

  closeSupportSse(): void {
    this.#visits.end();
  }

  async #listen(visit: Visit): Promise<void> {
    for (let failures = 0; failures <= mostReconnects; failures += 1) {
      let heard = false;
      try {
        const frames = await this.#client.events(silenceLimit, visit.signal);
        if (!frames) return;
        for await (const frame of frames) {
          if (visit.over) return;
          // Only the first event proves the connection: a proxy may accept the stream and hold back everything that comes.
          if (!heard) this.#events.connected(true);
          heard = true;
          this.#handleFrame(frame);
        }
      } catch (error) {
        if (!visit.over) logWarn('SupportChatSse', `Connect error: ${errorKind(error)}`);
      }
      if (visit.over) return;
      if (heard) {
        failures = 0;
        this.#events.connected(false);
      }
      this.#hasGivenUp = failures === mostReconnects;
      await delay(reconnectDelay, visit.signal);
      if (visit.over) return;
    }
  }

  #handleFrame(frame: string): void {
    const data = frame.split('\n').findLast((line) => line.startsWith('data:'));
    const written = data?.slice('data:'.length).trim();
    if (!written) return;
    try {
      this.#handleEvent(anyObject(parseJson(written)));
    } catch (error) {
      logWarn('SupportChatSse', `Parse event failed: ${errorKind(error)}`);
    }
  }

  #handleEvent({ type, data }: Readonly<Record<string, unknown>>): void {
    const { written, recalled, deleted, changed } = this.#events;
    switch (type) {
      case 'NEW_MESSAGE':
      case 'new_message':
      case 'newMessage':
        return written(parseEventMessage(data, 'data'));
      case 'MESSAGE_RECALLED':
      case 'message_recalled':
      case 'messageRecalled':
        return withMessage(data, recalled);
      case 'MESSAGE_DELETED_FOR_ME':
      case 'message_deleted_for_me':
      case 'messageDeletedForMe':
        return withMessage(data, deleted);
      case 'MESSAGE_CREATED':
      case 'CONVERSATION_UPDATED':
        return changed();
    }
  }
}

function withMessage(data: unknown, react: (messageId: string) => void): void {
  const messageId = parseMessageAction(data);
  if (messageId !== null) react(messageId);
}
