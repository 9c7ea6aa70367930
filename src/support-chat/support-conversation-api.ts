import { FormatError, StateError } from '../base/errors';
import { anything, isJsonObject, optional, type Reader } from '../base/json';
import type { Progress } from '../foundation/fetch-with-progress';
import { textsOf } from '../l10n/use-text';
import { uploadContentTypeFor } from './attachment-kinds';
import {
  parseAttachment,
  parseConversation,
  parseHistoryMessage,
  parseMessagePage,
  type SupportChatAttachment,
  type SupportChatMessage,
  type SupportConversation,
} from './messages';
import type { SupportChatApiClient } from './support-chat-api-client';

const { currentText } = textsOf('support-chat');

const conversation: Reader<SupportConversation> = (value, path) => {
  if (!isJsonObject(value)) throw new StateError(currentText().supportChat.invalidConversation);
  return parseConversation(value, path);
};

/** The requests about the one conversation that a family has with support. */
export class SupportConversationApi {
  readonly client: SupportChatApiClient;

  constructor(client: SupportChatApiClient) {
    this.client = client;
  }

  /** Null for a family that has never talked to support. */
  fetchConversationOrNull(): Promise<SupportConversation | null> {
    return this.client.get('/conversation', optional(conversation));
  }

  fetchConversation(): Promise<SupportConversation> {
    return this.client.get('/conversation', conversation);
  }

  /** The service begins a conversation when it is first asked for one, and may only show it when it is asked again. */
  async ensureConversation(): Promise<SupportConversation> {
    return (await this.fetchConversationOrNull()) ?? this.fetchConversation();
  }

  /** The newest page, or the one directly after or before a message. */
  fetchMessagePage(from: { readonly afterMessageId?: string | null; readonly beforeMessageId?: string } = {}) {
    return this.client.get('/conversation/messages', parseMessagePage, { query: { ...from, limit: 50 } });
  }

  async postSupportMessage(content: string, attachmentIds: readonly string[]): Promise<SupportChatMessage> {
    const body = {
      ...(content && { content }),
      ...(attachmentIds.length > 0 && { attachmentIds: attachmentIds.map(BigInt) }),
    };
    const message = await this.client.post('/conversation/messages', body, parseHistoryMessage);
    // This counts as no answer. Shown, it would be an empty message from long ago.
    if (message.messageId === '0') throw new FormatError('The answer names no message');
    return message;
  }

  async postConversationRead(): Promise<void> {
    await this.client.post('/conversation/read', undefined, anything);
  }

  async uploadSupportAttachment(file: File, onSent: Progress, signal: AbortSignal): Promise<SupportChatAttachment> {
    const form = new FormData();
    const type = uploadContentTypeFor(file.name);
    form.set('file', new File([file], file.name, type === undefined ? {} : { type }));
    return parseAttachment(await this.client.upload('/conversation/attachments', form, onSent, signal));
  }

  async deleteAttachment(attachmentId: string): Promise<void> {
    await this.client.delete(`/attachments/${attachmentId}`, undefined, anything);
  }
}
