import { StateError } from '../base/errors';
import { integer, list, object, optional, text, type Read } from '../base/json';
import { Store, type Observable } from '../base/store';
import { compareIds, type SupportChatMessage } from './messages';
import type { SupportConversationApi } from './support-conversation-api';
import type { UnsentRecord } from './unsent-record';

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

/** What the device keeps of texts that support doesn't have yet. */
export const unsentTexts = list(unsentText);

/** A text that isn't in the history yet. */
export interface PendingChatMessage extends UnsentText {
  readonly status: 'sending' | 'failed';
  readonly error: unknown;
  /** The message that this text has probably become, although no answer has confirmed it yet. */
  readonly arrivedAs: string | null;
}

interface OutgoingParts {
  readonly api: Pick<SupportConversationApi, 'postSupportMessage'>;
  /** Keeps on the device what hasn't arrived. */
  readonly unsent: Pick<UnsentRecord<readonly UnsentText[]>, 'read' | 'write'>;
  /** Null while no message is loaded yet. */
  readonly newestMessageId: () => string | null;
  /** The time of the service, which dates the messages. */
  readonly now: () => number;
  /** Fetches new messages. True when the app then has every message that the service had at the time of the call. */
  readonly poll: () => Promise<boolean>;
  /** Called when the service has this text, with the message that it became if the answer names it. */
  readonly arrived: (content: string, message: SupportChatMessage | null) => void;
}

/** The texts that are on their way to support, and those that didn't get there. */
export class OutgoingMessages {
  readonly #parts: OutgoingParts;
  readonly #pending = new Store<readonly PendingChatMessage[]>([]);
  /** Messages that the answer to a text has named. */
  readonly #answered = new Set<string>();
  readonly #restored: Promise<void>;
  readonly #posts = new Set<Promise<void>>();
  /** The further tries that are under way, by the ids of their texts. */
  readonly #retries = new Map<string, Promise<void>>();

  constructor(parts: OutgoingParts) {
    this.#parts = parts;
    this.#restored = this.#restore();
    this.#pending.subscribe(() => this.#keep());
  }

  /** In the order in which they were written. */
  get pending(): Observable<readonly PendingChatMessage[]> {
    return this.#pending;
  }

  /** Shows the text at once and sends it. Fails when that fails; it stays here then, to be sent again. */
  async sendSupportMessage(content: string): Promise<void> {
    // A text that has failed stands in the field as well. Sent from both places, it must arrive once.
    const failed = this.#pending
      .get()
      .find((one) => one.content === content && (one.status === 'failed' || this.#retries.has(one.localId)));
    if (failed) return this.#sendAgain(failed);
    const entry: PendingChatMessage = {
      localId: `local_${Date.now()}_${this.#pending.get().length}`,
      content,
      createdTime: this.#parts.now(),
      status: 'sending',
      error: null,
      after: this.#parts.newestMessageId(),
      arrivedAs: null,
    };
    this.#pending.update((pending) => [...pending, entry]);
    await this.#post(entry);
  }

  /** Never fails. */
  async retryPendingMessage(localId: string): Promise<void> {
    const entry = this.#find(localId);
    if (entry?.status === 'failed') await this.#sendAgain(entry).catch(() => undefined);
  }

  /** Sends what is left, also of an earlier session. Fails when something could not be sent. */
  async sendAll(): Promise<void> {
    await this.#restored;
    await Promise.allSettled(this.#posts);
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
      if (waiting?.status === 'failed') this.#arrived(waiting, null);
      else if (waiting) this.#change(waiting.localId, { arrivedAs: messageId });
    }
  }

  async #restore(): Promise<void> {
    const texts = (await this.#parts.unsent.read()) ?? [];
    const left = texts.map((text) => ({ ...text, status: 'failed', error: null, arrivedAs: null }) as const);
    if (left.length > 0) this.#pending.update((pending) => [...left, ...pending]);
  }

  #keep(): void {
    const texts = this.#pending
      .get()
      .map(({ localId, content, createdTime, after }) => ({ localId, content, createdTime, after }));
    this.#parts.unsent.write(texts.length > 0 ? texts : null);
  }

  #sendAgain(entry: PendingChatMessage): Promise<void> {
    const { localId } = entry;
    const retry = this.#retries.get(localId) ?? this.#retry(entry).finally(() => this.#retries.delete(localId));
    this.#retries.set(localId, retry);
    return retry;
  }

  async #retry(entry: PendingChatMessage): Promise<void> {
    this.#change(entry.localId, { status: 'sending', error: null });
    const complete = await this.#parts.poll();
    if (this.#find(entry.localId)?.arrivedAs) return this.#arrived(entry, null);
    if (complete) return this.#post(entry);
    // The last try may have reached the service. Sent again without knowing that, the text could stand there twice.
    this.#change(entry.localId, { status: 'failed', error: entry.error });
    throw entry.error;
  }

  async #post(entry: PendingChatMessage): Promise<void> {
    const post = this.#postOnce(entry);
    this.#posts.add(post);
    await post.finally(() => this.#posts.delete(post));
  }

  async #postOnce(entry: PendingChatMessage): Promise<void> {
    try {
      const message = await this.#parts.api.postSupportMessage(entry.content, []);
      this.#answered.add(message.messageId);
      // Another text with the same words was matched with this message before.
      for (const other of this.#pending.get()) {
        if (other.arrivedAs === message.messageId) this.#change(other.localId, { arrivedAs: null });
      }
      this.#arrived(entry, message);
    } catch (error) {
      if (!this.#find(entry.localId)?.arrivedAs) {
        this.#change(entry.localId, { status: 'failed', error });
        throw error;
      }
      this.#arrived(entry, null);
    }
  }

  #arrived({ localId, content }: PendingChatMessage, message: SupportChatMessage | null): void {
    this.#pending.update((pending) => pending.filter((one) => one.localId !== localId));
    this.#parts.arrived(content, message);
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
