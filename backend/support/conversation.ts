import type { User } from '../server/sessions';
import type { Store } from '../server/store';

export interface Attachment {
  readonly id: number;
  readonly name: string;
  readonly mime: string;
  readonly sizeBytes: number;
  readonly kind: 'FILE' | 'IMAGE' | 'VOICE';
  readonly durationMs: number | null;
  /** What is said in it, as far as it was written down at the recording. */
  readonly spoken: string | null;
  readonly createTime: string;
}

export interface Message {
  readonly id: number;
  readonly from: 'CUSTOMER' | 'STAFF';
  readonly content: string;
  readonly sentAt: string;
  readonly recalledAt: string | null;
  readonly attachmentIds: readonly number[];
  readonly replyToId: number | null;
}

export type Draft = Pick<Message, 'from' | 'content' | 'attachmentIds' | 'replyToId'>;

export type ChatEvent =
  | { readonly type: 'written'; readonly message: Message }
  | { readonly type: 'recalled' | 'deleted'; readonly message: Message }
  | { readonly type: 'read' };

type Listener = (accountId: number, event: ChatEvent) => void;

/** What a family and support have written to each other. */
export class Conversation {
  readonly id: number;
  readonly messages;
  readonly attachments;
  readonly #store: Store;
  readonly #read;
  readonly #announce: (event: ChatEvent) => void;

  constructor(store: Store, user: User, announce: (event: ChatEvent) => void) {
    this.id = user.account.id;
    this.messages = user.table<Message>('supportMessages');
    this.attachments = user.table<Attachment>('supportAttachments');
    this.#read = user.table<number>('supportRead');
    this.#store = store;
    this.#announce = announce;
  }

  get unread(): readonly Message[] {
    const read = this.#read.get('upTo') ?? 0;
    return [...this.messages.values()].filter(({ id, from, recalledAt }) => from === 'STAFF' && id > read && !recalledAt);
  }

  markRead(): void {
    const newest = [...this.messages.values()].at(-1);
    if (!newest || this.unread.length === 0) return;
    this.#read.set('upTo', newest.id);
    this.#announce({ type: 'read' });
  }

  write(draft: Draft): Message {
    const id = this.#store.nextNumber('supportMessages');
    const message = { ...draft, id, sentAt: new Date().toISOString(), recalledAt: null };
    this.messages.set(String(id), message);
    this.#announce({ type: 'written', message });
    return message;
  }

  recall(message: Message): void {
    const recalled = { ...message, recalledAt: new Date().toISOString() };
    this.messages.set(String(message.id), recalled);
    this.#announce({ type: 'recalled', message: recalled });
  }

  delete(message: Message): void {
    this.messages.delete(String(message.id));
    this.#announce({ type: 'deleted', message });
  }
}

/** All conversations, and who listens to them at the moment. */
export class Conversations {
  readonly #store: Store;
  readonly #listeners = new Set<Listener>();

  constructor(store: Store) {
    this.#store = store;
  }

  of(user: User): Conversation {
    return new Conversation(this.#store, user, (event) => {
      for (const listener of this.#listeners) listener(user.account.id, event);
    });
  }

  /** Returns the function that ends it. */
  listen(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }
}
