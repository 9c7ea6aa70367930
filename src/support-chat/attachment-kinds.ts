import type { SupportChatAttachment } from './messages';

type Attachment = Pick<SupportChatAttachment, 'kind' | 'mime'>;

/** Pictures that not every browser can draw, and one that may hold a script. */
const notShown = /^image\/(svg\+xml|hei[cf]|tiff)/;
const shown = /^(image\/(jpeg|png|gif|webp|avif|bmp)|audio\/[\w.+-]+|video\/[\w.+-]+)$/;

export function isImageAttachment({ kind, mime }: Attachment): boolean {
  return (kind === 'image' || mime.startsWith('image/')) && !notShown.test(mime);
}

export function isVoiceAttachment({ kind, mime }: Attachment): boolean {
  return kind === 'voice' || (kind === 'unknown' && mime.startsWith('audio/'));
}

/** The type under which the browser gets a file. A file that could run when it is opened counts as plain bytes to be saved. */
export function safeTypeOf(mime: string): string {
  const [type = ''] = mime.toLowerCase().split(';');
  return shown.test(type) ? type : 'application/octet-stream';
}

/** Decided by the name alone, so that the service gets the same type from every device. */
export function uploadContentTypeFor(fileName: string): string | undefined {
  const types = { jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png', gif: 'image/gif', webp: 'image/webp' };
  return new Map(Object.entries(types)).get(fileName.toLowerCase().split('.').at(-1) ?? '');
}

export function formatByteSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const units = ['KB', 'MB', 'GB'];
  let size = bytes / 1024;
  while (size >= 1024 && units.length > 1) {
    size /= 1024;
    units.shift();
  }
  return `${size.toFixed(1)} ${units[0]}`;
}

/** Without anything that a device could take for a folder, or that hides the end of the name. */
export function sanitizeFileName(name: string): string {
  return name.replace(/[\\/:*?"<>|\p{C}]/gu, '_');
}
