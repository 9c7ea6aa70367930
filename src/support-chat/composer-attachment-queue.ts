import { newTimedId } from '../base/bytes';
import { StateError } from '../base/errors';
import { Store, type Observable } from '../base/store';
import type { Core } from '../foundation/core';
import type { Progress } from '../foundation/fetch-with-progress';
import { textsOf } from '../l10n/use-text';
import { formatByteSize } from './attachment-kinds';
import type { SupportChatAttachment, SupportChatMessage } from './messages';
import type { SealedFiles } from './sealed-files';
import { isCanceled, supportErrorMessage } from './support-error-message';
import { UnsentFiles } from './unsent-files';

const { currentText } = textsOf('support-chat');

/** The largest file that can be sent. */
const uploadLimit = 10 * 1024 * 1024;

export interface ComposerAttachmentUpload {
  readonly id: string;
  readonly file: File;
  /** Between 0 and 1. */
  readonly progress: number;
  readonly state: 'uploading' | 'sending' | 'failed';
  /** There once the service has the file. */
  readonly attachment: SupportChatAttachment | null;
  /** Whether the device keeps it, too. */
  readonly kept: boolean;
}

interface AttachmentQueueParts {
  readonly core: Core;
  readonly files: SealedFiles;
  readonly upload: (file: File, onSent: Progress, signal: AbortSignal) => Promise<SupportChatAttachment>;
  /** Sends it as a message of its own. `again` after a failure: the service may have the message already. */
  readonly send: (attachment: SupportChatAttachment, again: boolean) => Promise<void>;
  readonly discard: (attachmentId: string) => Promise<void>;
}

type Tell = (text: string) => void;

/**
 * Files on their way to support: each is uploaded, and sent as soon as it is there. One that fails stays until it has arrived
 * or the guardian removes it.
 */
export class ComposerAttachmentQueue {
  readonly #parts: AttachmentQueueParts;
  readonly #unsent: UnsentFiles;
  readonly #uploads = new Store<readonly ComposerAttachmentUpload[]>([]);
  readonly #running = new Map<string, AbortController>();

  constructor(parts: AttachmentQueueParts) {
    this.#parts = parts;
    this.#unsent = new UnsentFiles(parts.core, parts.files, {
      current: () => this.#uploads.get().filter(({ kept }) => kept),
      restore: (left) =>
        this.#uploads.update((uploads) => [
          ...left.map((file) => ({ ...file, progress: 0, state: 'failed', kept: true }) as const),
          ...uploads,
        ]),
    });
    this.#uploads.subscribe(() => this.#unsent.save());
    this.#unsent.restore().catch(() => undefined);
  }

  get uploads(): Observable<readonly ComposerAttachmentUpload[]> {
    return this.#uploads;
  }

  /** Sends what is left, also of an earlier session. Fails when something could not be sent. */
  async sendAll(): Promise<void> {
    await this.#unsent.restore();
    await this.#settled();
    await Promise.all(this.#uploads.get().map(({ id }) => this.retryComposerUpload(id, () => undefined)));
    if (this.#uploads.get().length > 0) throw new StateError('Some files could not be sent');
  }

  /** Never fails: `tell` gets what went wrong, and the file stays here to be tried again. */
  async uploadComposerAttachment(file: File, tell: Tell): Promise<void> {
    const text = currentText().supportChat;
    if (file.size > uploadLimit) return tell(text.attachmentLimit({ size: formatByteSize(uploadLimit) }));
    try {
      // What becomes of the original afterwards doesn't matter.
      const copy = new File([await file.arrayBuffer()], file.name, { type: file.type });
      const id = newTimedId('file', 4);
      const uploading = this.#upload({ id, file: copy, kept: false }, tell);
      void this.#keep(id, copy);
      await uploading;
    } catch (error) {
      tell(text.uploadAttachmentFailed({ error: supportErrorMessage(error) }));
    }
  }

  async #upload({ id, file, kept }: Pick<ComposerAttachmentUpload, 'id' | 'file' | 'kept'>, tell: Tell): Promise<void> {
    const life = new AbortController();
    this.#running.set(id, life);
    const upload = { id, file, kept, progress: 0, state: 'uploading', attachment: null } as const;
    this.#uploads.update((uploads) => [...uploads.filter((one) => one.id !== id), upload]);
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
      tell(currentText().supportChat.uploadAttachmentFailed({ error: supportErrorMessage(error) }));
    } finally {
      this.#running.delete(id);
    }
  }

  /** Takes up a file that failed where it got to. Does nothing to one that is on its way. */
  async retryComposerUpload(id: string, tell: Tell): Promise<void> {
    const upload = this.#find(id);
    if (upload?.state !== 'failed') return;
    if (upload.attachment) await this.#send(id, upload.attachment, true, tell);
    else await this.#upload(upload, tell);
  }

  /** What is being sent can't be stopped any more. */
  removeComposerUpload(id: string): void {
    const upload = this.#find(id);
    if (!upload || upload.state === 'sending') return;
    this.#running.get(id)?.abort();
    this.#drop(id);
    if (upload.attachment) this.#discard(upload.attachment);
  }

  /** An answer can get lost although the message arrived: the file is not sent again then, nor taken back. */
  settle(messages: readonly SupportChatMessage[]): void {
    const arrived = new Set(messages.flatMap(({ attachments }) => attachments.map(({ attachmentId }) => attachmentId)));
    for (const { id, attachment } of this.#uploads.get()) if (attachment && arrived.has(attachment.attachmentId)) this.#drop(id);
  }

  /** Resolves when no file is on its way any more. */
  #settled(): Promise<void> {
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

  /** The app may be closed, or the session end, before support has the file. */
  async #keep(id: string, file: File): Promise<void> {
    const isKept = await this.#unsent.keep(id, file).then(
      () => true,
      () => false,
    );
    if (this.#find(id)) this.#change(id, { kept: isKept });
    else await this.#unsent.delete(id);
  }

  async #send(id: string, attachment: SupportChatAttachment, again: boolean, tell: Tell): Promise<void> {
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

  #find(id: string): ComposerAttachmentUpload | undefined {
    return this.#uploads.get().find((upload) => upload.id === id);
  }

  #change(id: string, change: Partial<ComposerAttachmentUpload>): void {
    this.#uploads.update((uploads) => uploads.map((one) => (one.id === id ? { ...one, ...change } : one)));
  }

  #drop(id: string): void {
    this.#uploads.update((uploads) => uploads.filter((one) => one.id !== id));
    void this.#unsent.delete(id);
  }
}
