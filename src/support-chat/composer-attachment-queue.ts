import { Store, type Observable } from '../base/store';
import type { Progress } from '../foundation/fetch-with-progress';
import { textsOf } from '../l10n/use-text';
import { formatByteSize } from './attachment-kinds';
import type { SupportChatAttachment } from './messages';
import { isCanceled, supportErrorMessage } from './support-error-message';

const { currentText } = textsOf('support-chat');

/** The largest file that can be sent. */
const uploadLimit = 10 * 1024 * 1024;

export interface ComposerAttachmentUpload {
  readonly id: number;
  readonly file: File;
  /** Between 0 and 1. */
  readonly progress: number;
  readonly state: 'uploading' | 'sending' | 'failed';
  /** There once the service has the file. */
  readonly attachment: SupportChatAttachment | null;
}

interface AttachmentQueueParts {
  readonly upload: (file: File, onSent: Progress, signal: AbortSignal) => Promise<SupportChatAttachment>;
  /** Sends it as a message of its own. `again` after a failure: the service may have the message already. */
  readonly send: (attachment: SupportChatAttachment, again: boolean) => Promise<void>;
  readonly discard: (attachmentId: string) => Promise<void>;
}

type Tell = (text: string) => void;

/** Files on their way to support: each is uploaded, and sent as soon as it is there. */
export class ComposerAttachmentQueue {
  readonly #parts: AttachmentQueueParts;
  readonly #uploads = new Store<readonly ComposerAttachmentUpload[]>([]);
  readonly #running = new Map<number, AbortController>();
  #count = 0;

  constructor(parts: AttachmentQueueParts) {
    this.#parts = parts;
  }

  get uploads(): Observable<readonly ComposerAttachmentUpload[]> {
    return this.#uploads;
  }

  /** For a sign-out: resolves when no file is on its way any more. */
  settled(): Promise<void> {
    return new Promise((resolve) => {
      const look = () => {
        if (this.#uploads.get().some(({ state }) => state !== 'failed')) return;
        stop();
        resolve();
      };
      const stop = this.#uploads.subscribe(look);
      look();
    });
  }

  /** Never fails: `tell` gets what went wrong, and the file stays here to be tried again. */
  async uploadComposerAttachment(file: File, tell: Tell): Promise<void> {
    const text = currentText().supportChat;
    if (file.size > uploadLimit) return tell(text.attachmentLimit({ size: formatByteSize(uploadLimit) }));
    const id = ++this.#count;
    const life = new AbortController();
    this.#running.set(id, life);
    this.#uploads.update((uploads) => [...uploads, { id, file, progress: 0, state: 'uploading', attachment: null }]);
    try {
      const onSent: Progress = (sent, total) => total > 0 && this.#change(id, { progress: sent / total });
      const attachment = await this.#parts.upload(file, onSent, life.signal);
      // The service had the whole file already when the guardian removed it.
      if (life.signal.aborted) return this.#discard(attachment);
      this.#change(id, { attachment, progress: 1 });
      await this.#send(id, attachment, false, tell);
    } catch (error) {
      if (life.signal.aborted || isCanceled(error)) return;
      this.#change(id, { state: 'failed' });
      tell(text.uploadAttachmentFailed({ error: supportErrorMessage(error) }));
    } finally {
      this.#running.delete(id);
    }
  }

  async retryComposerUpload({ id, file, state, attachment }: ComposerAttachmentUpload, tell: Tell): Promise<void> {
    if (state !== 'failed') return;
    if (attachment) return this.#send(id, attachment, true, tell);
    this.#drop(id);
    await this.uploadComposerAttachment(file, tell);
  }

  /** What is being sent can't be stopped any more. */
  removeComposerUpload({ id, state, attachment }: ComposerAttachmentUpload): void {
    if (state === 'sending') return;
    this.#running.get(id)?.abort();
    this.#drop(id);
    if (attachment) this.#discard(attachment);
  }

  /** A guardian who sends the next message has given up the files that failed. */
  dropFailed(): void {
    this.#uploads.update((uploads) => uploads.filter(({ state }) => state !== 'failed'));
  }

  async #send(id: number, attachment: SupportChatAttachment, again: boolean, tell: Tell): Promise<void> {
    this.#change(id, { state: 'sending' });
    try {
      await this.#parts.send(attachment, again);
      this.#drop(id);
    } catch (error) {
      if (isCanceled(error)) return;
      this.#change(id, { state: 'failed' });
      tell(currentText().supportChat.sendAttachmentFailed({ error: supportErrorMessage(error) }));
    }
  }

  /** The file belongs to no message. If this fails, it stays on the service without being shown. */
  #discard({ attachmentId }: SupportChatAttachment): void {
    this.#parts.discard(attachmentId).catch(() => undefined);
  }

  #change(id: number, change: Partial<ComposerAttachmentUpload>): void {
    this.#uploads.update((uploads) => uploads.map((one) => (one.id === id ? { ...one, ...change } : one)));
  }

  #drop(id: number): void {
    this.#uploads.update((uploads) => uploads.filter((one) => one.id !== id));
  }
}
