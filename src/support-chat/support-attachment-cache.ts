import { safeTypeOf } from './attachment-kinds';
import type { SupportChatAttachment } from './messages';
import type { SealedFiles } from './sealed-files';

const folder = 'support_chat_attachment_cache_v1/';
const timeToLive = 30 * 86_400_000;

type Attachment = Pick<SupportChatAttachment, 'attachmentId' | 'sizeBytes' | 'mime'>;

interface AttachmentCacheParts {
  readonly files: SealedFiles;
  readonly download: (attachment: Attachment) => Promise<Blob>;
  readonly makeThumbnail: (picture: Blob, side: number) => Promise<Blob>;
}

/** Attachments, fetched once and then kept on the device, sealed. A call for one that is on its way waits for the same. */
export class SupportAttachmentCache {
  readonly #parts: AttachmentCacheParts;
  readonly #thumbnails = new Map<string, Promise<Blob>>();
  readonly #originals = new Map<string, Promise<Blob>>();
  /** Their messages were taken back: what still arrives of them is not kept. */
  readonly #evicted = new Set<string>();

  constructor(parts: AttachmentCacheParts) {
    this.#parts = parts;
    // What is older can be fetched again, should the guardian scroll back so far.
    parts.files.delete((name) => name.startsWith(folder), Date.now() - timeToLive).catch(() => undefined);
  }

  loadAttachmentBytes(attachment: Attachment): Promise<Blob> {
    const { attachmentId, sizeBytes, mime } = attachment;
    const key = `orig_${attachmentId}_${sizeBytes}`;
    return joined(this.#originals, key, async () => {
      const file = await this.#kept(key, mime, () => this.#parts.download(attachment));
      // Whole photos would fill the memory. They lie on the device by now.
      this.#originals.delete(key);
      return file;
    });
  }

  /** Large enough to fill a square of this side. */
  loadThumbnailBytes(attachment: Attachment, side: number): Promise<Blob> {
    const key = `thumb_${side}x${side}_${attachment.attachmentId}_${attachment.sizeBytes}`;
    return joined(this.#thumbnails, key, () =>
      this.#kept(key, attachment.mime, async () => this.#parts.makeThumbnail(await this.loadAttachmentBytes(attachment), side)),
    );
  }

  /** For a file that comes from this device: it needn't be fetched. */
  async keep({ attachmentId, sizeBytes }: Attachment, file: Blob): Promise<void> {
    await this.#write(`orig_${attachmentId}_${sizeBytes}`, file);
  }

  /** Never fails. */
  async evictAttachmentFromCache(attachmentId: string): Promise<void> {
    this.#evicted.add(attachmentId);
    const isOfAttachment = (key: string) => attachmentOf(key) === attachmentId;
    for (const table of [this.#originals, this.#thumbnails]) {
      for (const key of table.keys()) if (isOfAttachment(key)) table.delete(key);
    }
    await this.#parts.files.delete((name) => name.startsWith(folder) && isOfAttachment(name)).catch(() => undefined);
  }

  async #kept(key: string, mime: string, make: () => Promise<Blob>): Promise<Blob> {
    const kept = await this.#parts.files.read(folder + key).catch(() => null);
    const file = kept ? new Blob([kept]) : await make();
    if (!kept) await this.#write(key, file);
    return new Blob([file], { type: safeTypeOf(mime) });
  }

  async #write(key: string, file: Blob): Promise<void> {
    if (file.size > 0 && !this.#evicted.has(attachmentOf(key)))
      await this.#parts.files.write(folder + key, await file.arrayBuffer()).catch(() => undefined);
  }
}

/** Every key ends in the attachment's number and size. */
const attachmentOf = (key: string) => key.split('_').at(-2) ?? '';

function joined(table: Map<string, Promise<Blob>>, key: string, start: () => Promise<Blob>): Promise<Blob> {
  const running = table.get(key) ?? start();
  table.set(key, running);
  // What could not be loaded may be tried again.
  running.catch(() => table.delete(key));
  return running;
}
