import { errorKind, FormatError } from '../base/errors';
import { id, object, optional, orElse, text, under } from '../base/json';
import { ApiRequestError } from '../foundation/api';
import { logWarn } from '../foundation/logger';
import type { SupportChatAttachment } from './messages';
import type { SupportChatApiClient } from './support-chat-api-client';

const downloadUrl = object({
  attachmentId: id,
  url: orElse(text, ''),
  expires: under(['expireAt', 'expiresAt'], optional(text)),
});

type Client = Pick<SupportChatApiClient, 'get' | 'download' | 'downloadSigned'>;
type Attachment = Pick<SupportChatAttachment, 'attachmentId' | 'mime'>;

/** Fetches an attachment from its signed address, or from the service itself when that doesn't work. */
export async function downloadAttachmentBytes(client: Client, { attachmentId, mime }: Attachment): Promise<Blob> {
  const file = (answer: Blob) => {
    // This is the sign-in page of a hotel's network. The guardian would save it, and the device keep it, in place of the file.
    if (isPage(answer.type) && !isPage(mime)) throw new FormatError('A page came in place of the file');
    return answer;
  };
  const path = `/attachments/${attachmentId}`;
  const signedUrl = async () => (await client.get(`${path}/download-url`, downloadUrl)).url.trim();
  try {
    const url = await signedUrl();
    if (url) return file(await fetchSignedUrlWithRetry(client, url, signedUrl));
  } catch (error) {
    logWarn('SupportChatMessage', `getAttachmentDownloadUrl failed, fallback to /content type=${errorKind(error)}`);
  }
  return file(await client.download(`${path}/content`));
}

const isPage = (mime: string) => mime.startsWith('text/html');

/** An address that has expired is renewed once. */
async function fetchSignedUrlWithRetry(client: Client, url: string, renew: () => Promise<string>): Promise<Blob> {
  try {
    return await client.downloadSigned(url);
  } catch (error) {
    const fresh = isSignedUrlAuthOrExpiryFailure(error) && (await renew());
    if (!fresh) throw error;
    return client.downloadSigned(fresh);
  }
}

function isSignedUrlAuthOrExpiryFailure(error: unknown): boolean {
  if (!(error instanceof ApiRequestError)) return false;
  const told = `${error.message} ${typeof error.body === 'string' ? error.body : JSON.stringify(error.body)}`;
  return error.status === 401 || error.status === 403 || /auth_key|signature|expire/i.test(told);
}
