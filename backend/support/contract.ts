import type { Attachment, ChatEvent, Conversation, Message } from './conversation';

const staffName = 'Mina';

const attachmentsOf = ({ attachments }: Conversation, { attachmentIds, recalledAt }: Message): readonly Attachment[] =>
  recalledAt ? [] : attachmentIds.flatMap((id) => attachments.get(String(id)) ?? []);

export function attachmentForCustomer({ id, name, mime, sizeBytes, kind, durationMs, createTime }: Attachment) {
  return { attachmentId: id, name, mime, sizeBytes, kind, durationMs, createTime };
}

/** One message as pages of the history and answers have it. A recalled message comes without its content. */
export function messageForCustomer(conversation: Conversation, message: Message) {
  const { id, from, content, sentAt, recalledAt } = message;
  return {
    id,
    conversationId: conversation.id,
    mine: from === 'CUSTOMER',
    senderRole: from,
    senderDisplayName: from === 'STAFF' ? staffName : null,
    content: recalledAt ? '' : content,
    sentAt,
    status: recalledAt ? 'RECALLED' : 'NORMAL',
    attachments: attachmentsOf(conversation, message).map(attachmentForCustomer),
  };
}

/** What the app gets when something has happened. */
export function messageEvent(conversation: Conversation, event: ChatEvent): readonly object[] {
  const unread = { type: 'UNREAD_COUNT_UPDATE', data: conversation.unread.length };
  if (event.type === 'read') return [unread];
  const { message } = event;
  if (event.type === 'written') return [{ type: 'NEW_MESSAGE', data: writtenMessage(conversation, message) }, unread];
  const [type, action] = event.type === 'recalled' ? ['MESSAGE_RECALLED', 'RECALL'] : ['MESSAGE_DELETED_FOR_ME', 'DELETE_FOR_ME'];
  const data = { conversationId: conversation.id, messageId: message.id, action, operateTime: new Date().toISOString() };
  return [{ type, data }, unread];
}

function writtenMessage(conversation: Conversation, message: Message) {
  const { id, from, content, sentAt, replyToId } = message;
  const original = conversation.messages.get(String(replyToId));
  return {
    messageId: id,
    conversationId: conversation.id,
    senderId: from === 'CUSTOMER' ? conversation.id : 1,
    senderType: from,
    senderUsername: from === 'STAFF' ? staffName : null,
    content,
    sentTime: sentAt,
    status: 'NORMAL',
    attachments: attachmentsOf(conversation, message).map(attachmentForCustomer),
    ...(original && {
      replyTo: {
        messageId: original.id,
        senderId: original.from === 'CUSTOMER' ? conversation.id : 1,
        senderType: original.from,
        senderUsername: original.from === 'STAFF' ? staffName : null,
        content: original.recalledAt ? '' : original.content,
        sentTime: original.sentAt,
        attachments: attachmentsOf(conversation, original).map(attachmentForCustomer),
      },
    }),
  };
}
