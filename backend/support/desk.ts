import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, notFound } from '../server/answers';
import { bodyOf, id, list, object, orNull, text } from '../server/checks';
import type { Account } from '../server/sessions';
import type { AttachmentFiles } from './attachments';
import type { Conversation, Conversations, Message } from './conversation';
import page from './desk.html?raw';
import { eventStream } from './events';

const reply = object({ content: orNull(text), attachmentIds: orNull(list(id, { atMost: 9 })), replyToId: orNull(id) });

/** Where developers and tests answer as support. Only this machine reaches it, as it does the rest of the service. */
export function desk({ store, sessions }: Backend, conversations: Conversations, files: AttachmentFiles): Hono {
  const conversationOf = (c: Context): Conversation => {
    const user = sessions.userOf(c.req.param('account') ?? '');
    if (!user) throw notFound();
    return conversations.of(user);
  };
  const messageOf = (c: Context): [Conversation, Message] => {
    const conversation = conversationOf(c);
    const message = conversation.messages.get(c.req.param('message') ?? '');
    if (!message) throw notFound();
    return [conversation, message];
  };

  return new Hono()
    .get('/api/support/desk', (c) => c.html(page))
    .get('/api/support/desk/events', (c) =>
      eventStream(c, (send) => conversations.listen((account, { type }) => send({ type, account }))),
    )
    .get('/api/support/desk/families', (c) => {
      const families = [...store.table<Account>('accounts').values()].flatMap(({ id: account, username }) => {
        const user = sessions.userOf(account);
        const newest = user && [...conversations.of(user).messages.values()].at(-1);
        return newest ? [{ account, username, newest }] : [];
      });
      return answer(
        c,
        families.toSorted((one, other) => other.newest.id - one.newest.id),
      );
    })
    .get('/api/support/desk/families/:account', (c) => {
      const conversation = conversationOf(c);
      const unread = new Set(conversation.unread);
      const newest = [...conversation.messages.values()].slice(-200);
      return answer(
        c,
        newest.map((message) => ({
          ...message,
          read: message.from === 'STAFF' && !unread.has(message),
          attachments: message.attachmentIds.flatMap((attachmentId) => {
            const attachment = conversation.attachments.get(String(attachmentId));
            return attachment ? { ...attachment, url: files.signedUrl(c, conversation, attachment) } : [];
          }),
        })),
      );
    })
    .post('/api/support/desk/families/:account/messages', async (c) => {
      const { content, attachmentIds, replyToId } = await bodyOf(c, reply);
      const message = { from: 'STAFF', content: content ?? '', attachmentIds: attachmentIds ?? [], replyToId } as const;
      return answer(c, conversationOf(c).write(message));
    })
    .post('/api/support/desk/families/:account/attachments', async (c) => answer(c, await files.receive(c, conversationOf(c))))
    .post('/api/support/desk/families/:account/messages/:message/recall', (c) => {
      const [conversation, message] = messageOf(c);
      conversation.recall(message);
      return answer(c, null);
    })
    .delete('/api/support/desk/families/:account/messages/:message', (c) => {
      const [conversation, message] = messageOf(c);
      conversation.delete(message);
      return answer(c, null);
    });
}
