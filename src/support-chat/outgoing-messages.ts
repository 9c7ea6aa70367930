import { StateError } from '../base/errors';
import { integer, list, object, optional, text, type Read } from '../base/json';
import { Store, type Observable } from '../base/store';
import type { Core } from '../foundation/core';
import { KeptRecord } from './kept-record';
import { compareIds, type SupportChatMessage } from './messages';
import type { SealedFiles } from './sealed-files';
import type { SupportConversationApi } from './support-conversation-api';

/** This device may be wrong about the time of the service by this many milliseconds. */
const clockError = 60_000;

export const unsentTextsKey = 'fennostrada_support_unsent_v1';

const unsentText = object({
  localId: text,
  content: text,
  createdTime: integer,
  /** The newest message when it was first sent: its own comes later. Null when none was loaded by then. */
  after: optional(text),
});
type UnsentText = Read<typeof unsentText>;

/** A text that isn't in the history yet. */
export interface PendingChatMessage extends UnsentText {
  readonly status: 'sending' | 'failed';
  readonly error: unknown;
  /** The message that this text has probably become, although no answer has confirmed it yet. */
  readonly arrivedAs: string | null;
  /** Whether it stands in the field again once it has failed, to be changed there or sent once more. Never after a restart. */
  readonly givenBack: boolean;
}

interface OutgoingParts {
  readonly core: Core;
  readonly files: SealedFiles;
  readonly api: Pick<SupportConversationApi, 'postSupportMessage'>;
  /** Null while no message is loaded yet. */
  readonly newestMessageId: () => string | null;
  /** The time of the service, which dates the messages. */
  readonly now: () => number;
  /** Fetches new messages. True when the app then has every message that the service had at the time of the call. */
  readonly poll: () => Promise<boolean>;
  /** Whether nothing else is being written. */
  readonly isFieldFree: () => boolean;
  readonly arrived: (message: SupportChatMessage) => void;
}

/** The texts that are on their way to support, and those that didn't get there: these stay until they do or are taken back. */
export class OutgoingMessages {
  readonly #parts: OutgoingParts;
  readonly #pending = new Store<readonly PendingChatMessage[]>([]);
  readonly #unsent: KeptRecord<readonly UnsentText[]>;
  /** Messages that the answer to a text has named. */
  readonly #answered = new Set<string>();
  /** The tries that are under way, by the ids of their texts. */
  readonly #tries = new Map<string, Promise<void>>();

  constructor(parts: OutgoingParts) {
    this.#parts = parts;
    this.#unsent = new KeptRecord<readonly UnsentText[]>(parts.core, parts.files, {
      key: unsentTextsKey,
      read: list(unsentText),
      unsent: true,
      current: () =>
        this.#pending.get().map(({ localId, content, createdTime, after }) => ({ localId, content, createdTime, after })),
      restore: (left) =>
        this.#pending.update((pending) => [
          ...left.map((one) => ({ ...one, status: 'failed', error: null, arrivedAs: null, givenBack: false }) as const),
          ...pending,
        ]),
    });
    this.#pending.subscribe(() => this.#unsent.save());
    this.#unsent.restore().catch(() => undefined);
  }

  /** In the order in which they were written. */
  get pending(): Observable<readonly PendingChatMessage[]> {
    return this.#pending;
  }

  /** The failed text that stands in the field again, if there is one. */
  get givenBack(): PendingChatMessage | undefined {
    return this.#pending.get().find(({ status, givenBack }) => givenBack && status === 'failed');
  }

  /** Shows the text at once and sends it. Never fails: a text that doesn't arrive stays here, to be sent again. */
  async sendSupportMessage(content: string): Promise<void> {
    const entry: PendingChatMessage = {
      localId: `local_${Date.now()}_${this.#pending.get().length}`,
      content,
      createdTime: this.#parts.now(),
      status: 'sending',
      error: null,
      after: this.#parts.newestMessageId(),
      arrivedAs: null,
      givenBack: true,
    };
    this.#pending.update((pending) => [...pending, entry]);
    await this.#try(entry.localId, () => this.#post(entry));
  }

  /** Never fails. Waits for a try that is under way. */
  async retryPendingMessage(localId: string): Promise<void> {
    const entry = this.#find(localId);
    if (entry) await this.#try(localId, () => this.#retry(entry));
  }

  /** Sends what is left, also of an earlier session. Fails when something could not be sent. */
  async sendAll(): Promise<void> {
    await this.#unsent.restore();
    for (const { localId } of this.#pending.get()) await this.retryPendingMessage(localId);
    if (this.#pending.get().length > 0) throw new StateError('Some messages could not be sent');
  }

  /** Does nothing to one that is being sent. */
  removePendingMessage(localId: string): void {
    this.#pending.update((pending) => pending.filter((one) => one.localId !== localId || one.status === 'sending'));
  }

  /**
   * An answer can get lost although the message arrived. So a message from this family with the same text settles the one
   * that still waits for its answer or for another try.
   */
  settle(messages: readonly SupportChatMessage[]): void {
    for (const message of messages.toReversed()) {
      const { messageId, mine, content, attachments } = message;
      if (!mine || attachments.length > 0 || this.#answered.has(messageId)) continue;
      const waiting = this.#pending
        .get()
        .find((one) => !one.arrivedAs && one.content === content.trim() && isWrittenAfter(message, one));
      if (waiting?.status === 'failed') this.#drop(waiting.localId);
      else if (waiting) this.#change(waiting.localId, { arrivedAs: messageId });
    }
  }

  #try(localId: string, send: () => Promise<void>): Promise<void> {
    const running = this.#tries.get(localId) ?? send().finally(() => this.#tries.delete(localId));
    this.#tries.set(localId, running);
    return running;
  }

  async #retry(entry: PendingChatMessage): Promise<void> {
    const { localId, error } = entry;
    this.#change(localId, { status: 'sending', error: null });
    const complete = await this.#parts.poll();
    if (this.#find(localId)?.arrivedAs) this.#drop(localId);
    else if (complete) await this.#post(entry);
    // The last try may have reached the service. Sent again without knowing that, the text could stand there twice.
    else this.#fail(localId, error);
  }

  async #post(entry: PendingChatMessage, isSecondTry = false): Promise<void> {
    const { localId, content } = entry;
    try {
      const message = await this.#parts.api.postSupportMessage(content, []);
      this.#answered.add(message.messageId);
      // Another text with the same words was matched with this message before.
      for (const other of this.#pending.get()) {
        if (other.arrivedAs === message.messageId) this.#change(other.localId, { arrivedAs: null });
      }
      this.#drop(localId);
      this.#parts.arrived(message);
    } catch (error) {
      // Perhaps only the answer got lost, or the connection is back by now.
      const complete = await this.#parts.poll();
      if (this.#find(localId)?.arrivedAs) this.#drop(localId);
      else if (complete && !isSecondTry) await this.#post(entry, true);
      else this.#fail(localId, error);
    }
  }

  #fail(localId: string, error: unknown): void {
    const givenBack = this.#find(localId)?.givenBack === true && !this.givenBack && this.#parts.isFieldFree();
    this.#change(localId, { status: 'failed', error, givenBack });
  }

  #drop(localId: string): void {
    this.#pending.update((pending) => pending.filter((one) => one.localId !== localId));
  }

  #find(localId: string): PendingChatMessage | undefined {
    return this.#pending.get().find((one) => one.localId === localId);
  }

  #change(localId: string, change: Partial<PendingChatMessage>): void {
    this.#pending.update((pending) => pending.map((one) => (one.localId === localId ? { ...one, ...change } : one)));
  }
}

/** Whether a message can be this text, and not an older one with the same words. */
function isWrittenAfter({ messageId, sentTime }: SupportChatMessage, { after, createdTime }: UnsentText): boolean {
  return after === null ? sentTime >= createdTime - clockError : compareIds(messageId, after) > 0;
}
