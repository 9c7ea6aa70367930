import {
  flag,
  id,
  integer,
  isJsonObject,
  list,
  looseText,
  object,
  optional,
  orElse,
  readUtcTimestamp,
  text,
  textIfAny,
  time,
  under,
  type Read,
  type Reader,
} from '../base/json';

type ChatAttachmentKind = 'file' | 'image' | 'voice' | 'unknown';

const kinds: ReadonlyMap<string, ChatAttachmentKind> = new Map([
  ['FILE', 'file'],
  ['IMAGE', 'image'],
  ['VOICE', 'voice'],
]);

const attachmentKindOf: Reader<ChatAttachmentKind> = (value) => kinds.get(looseText(value).trim().toUpperCase()) ?? 'unknown';

/** Without the control characters that change the direction of a text: they can make a name seem to end differently. */
const fileName: Reader<string> = (value, path) =>
  orElse(text, 'file')(value, path).replace(/[\p{Cc}\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/gu, '');

export const parseAttachment = object({
  attachmentId: under(['attachmentId', 'id'], id),
  conversationId: orElse(id, '0'),
  messageId: orElse(id, '0'),
  name: under(['name', 'originalName'], fileName),
  mime: orElse(text, 'application/octet-stream'),
  sizeBytes: orElse(integer, 0),
  kind: attachmentKindOf,
  durationMs: optional(integer),
});

export type SupportChatAttachment = Read<typeof parseAttachment>;

/** Whether the family wrote it, by the sender's role; null for a role that doesn't tell. */
const isCustomer: Reader<boolean | null> = (value) => {
  const role = looseText(value).trim().toUpperCase();
  return role === 'CUSTOMER' ? true : role === 'STAFF' ? false : null;
};

const parseReply = object({
  messageId: id,
  mine: under(['senderType'], isCustomer),
  senderName: under(['senderUsername'], textIfAny),
  content: orElse(text, ''),
  attachments: orElse(list(parseAttachment), []),
});

/** The message that another one answers, as it is quoted there. */
export type SupportReplyPreview = Read<typeof parseReply>;

export interface SupportChatMessage {
  readonly messageId: string;
  /** Whether this family wrote it. */
  readonly mine: boolean;
  readonly senderName: string | null;
  readonly content: string;
  readonly sentTime: number;
  readonly recalled: boolean;
  readonly attachments: readonly SupportChatAttachment[];
  readonly replyTo: SupportReplyPreview | null;
  /** Long lists are drawn in blocks. One always begins at this message, whatever is added before or after it. */
  readonly beginsBlock?: boolean;
}

const isRecalledStatus: Reader<boolean> = (value) => looseText(value).trim().toUpperCase() === 'RECALLED';

const historyFields = object({
  messageId: under(['id'], orElse(id, '0')),
  mine: (value) => value === true,
  senderName: under(['senderDisplayName'], textIfAny),
  content: orElse(text, ''),
  sentTime: under(['sentAt'], (value) => readUtcTimestamp(value)?.getTime() ?? 0),
  recalled: under(['status'], isRecalledStatus),
  attachments: orElse(list(parseAttachment), []),
});

/** A message as pages of the history and answers have it. They say nothing of what it replies to. */
export const parseHistoryMessage: Reader<SupportChatMessage> = (value, path) => {
  return { ...historyFields(value, path), replyTo: null };
};

const eventFields = object({
  messageId: under(['messageId', 'id'], id),
  conversationId: id,
  mine: optional(flag),
  written: under(['senderType', 'senderRole'], isCustomer),
  senderId: orElse(id, '0'),
  senderName: under(['senderUsername', 'senderDisplayName'], textIfAny),
  content: orElse(text, ''),
  sentTime: under(['sentTime', 'sentAt'], (value, path) => time(value, path).getTime()),
  recalled: under(['status'], isRecalledStatus),
  attachments: orElse(list(parseAttachment), []),
  replyTo: optional(parseReply),
});

/** The same message as the stream of events has it. */
export const parseEventMessage: Reader<SupportChatMessage> = (value, path) => {
  const { mine, written, senderId, conversationId: _, ...message } = eventFields(value, path);
  return { ...message, mine: mine ?? written ?? senderId === '0' };
};

export interface SupportMessageHistoryPage {
  readonly messages: readonly SupportChatMessage[];
  readonly hasMore: boolean;
  /** Older messages are those before this one. */
  readonly nextBeforeMessageId: string | null;
}

export const parseMessagePage: Reader<SupportMessageHistoryPage> = object({
  messages: orElse(list(parseHistoryMessage), []),
  hasMore: (value) => value === true,
  nextBeforeMessageId: optional(id),
});

export const parseConversation = object({
  conversationId: under(['id'], orElse(id, '0')),
  unreadCount: orElse(integer, 0),
  lastStaffMessageTime: under(['lastAdminMessageAt'], (value) => readUtcTimestamp(value)?.getTime() ?? null),
});

export type SupportConversation = Read<typeof parseConversation>;

/** The message that a notice of a recall or a deletion is about; null for a notice that names none. */
export function parseMessageAction(value: unknown): string | null {
  if (!isJsonObject(value)) return null;
  const numbers = [value['conversationId'], value['messageId']];
  return numbers.every((number) => typeof number === 'number' || typeof number === 'bigint') ? String(numbers[1]) : null;
}

/** Identifiers are texts, because they may be larger than any number that JavaScript can keep. */
export function compareIds(one: string, other: string): number {
  return one.length - other.length || (one < other ? -1 : Number(one > other));
}

export function compareMessagesNewestFirst(one: SupportChatMessage, other: SupportChatMessage): number {
  return other.sentTime - one.sentTime || compareIds(other.messageId, one.messageId);
}

/** What is left of a message that was taken back. */
export function recalledForm(message: SupportChatMessage): SupportChatMessage {
  return { ...message, content: '', recalled: true, attachments: [], replyTo: null };
}

/**
 * Adds messages to those that are known. Each is there once, however often it arrives, and one that was taken back stays
 * so. Gives the same list when nothing is new.
 */
export function mergeMessages(
  known: readonly SupportChatMessage[],
  arrived: readonly SupportChatMessage[],
): readonly SupportChatMessage[] {
  const merged = new Map(known.map((message) => [message.messageId, message]));
  let changed = false;
  for (const message of arrived) {
    const before = merged.get(message.messageId);
    // The copy that came first may know what it replies to. A later copy only matters when the message was taken back.
    if (before && (before.recalled || !message.recalled)) continue;
    merged.set(message.messageId, message.recalled ? recalledForm(message) : message);
    changed = true;
  }
  return changed ? [...merged.values()].toSorted(compareMessagesNewestFirst) : known;
}
