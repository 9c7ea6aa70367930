import { randomUUID } from 'node:crypto';
import { type Context, Hono } from 'hono';
import { createMiddleware } from 'hono/factory';
import type { Backend } from '../backend';
import { readToken, signToken } from '../server/access-token';
import { answer, Refusal } from '../server/answers';
import { bodyOf, id, list, object, oneOf, orNull, wrong } from '../server/checks';
import { messageEvent, messageForCustomer } from './contract';
import type { Conversation, Conversations } from './conversation';
import { eventStream } from './events';

/** For this many seconds a family may talk to support before the app asks for a new token. */
const tokenLifetime = 10 * 60;
const pageSize = 50;
const longestMessage = 5000;

const draft = object({
  content: orNull((value, field) =>
    typeof value === 'string' && value.length <= longestMessage
      ? value.trim()
      : wrong(field, { zh: `应为不超过 ${longestMessage} 字的文本`, en: `must be text of at most ${longestMessage} characters` }),
  ),
  attachmentIds: orNull(list(id, { atMost: 9 })),
  replyToMessageId: orNull(id),
});

export type SupportTokens = ReturnType<typeof supportTokens>;

/** The tokens of support sessions, which no other part of the service knows. */
export function supportTokens({ store, sessions }: Backend, conversations: Conversations) {
  const secret = store.secret('support-token');
  const issue = (accountId: number, sid: string): string =>
    signToken({ jti: randomUUID(), sub: String(accountId), sid, exp: Math.ceil(Date.now() / 1000) + tokenLifetime }, secret);
  const signedIn = createMiddleware<{ Variables: { conversation: Conversation; isOpen: () => boolean } }>(async (c, next) => {
    const token = /^Bearer (\S+)$/.exec(c.req.header('authorization') ?? '')?.[1] ?? '';
    const claims = readToken(token, secret);
    const user = sessions.userOf(claims?.sub ?? '');
    // It ends with the sign-in that it was issued to.
    const isOpen = () => sessions.isOpen(claims?.sid ?? '');
    if (!user || !isOpen())
      throw new Refusal(401, 'SUPPORT_SESSION_EXPIRED', { zh: '客服会话已过期', en: 'The support session has expired' });
    c.set('conversation', conversations.of(user));
    c.set('isOpen', isOpen);
    await next();
  });
  return { issue, signedIn };
}

/** Support as the app sees it: a support session, and the one conversation that a family has. */
export function customer(backend: Backend, conversations: Conversations, { issue, signedIn }: SupportTokens): Hono {
  return new Hono()
    .post('/api/support/session', backend.sessions.signedIn, async (c) => {
      await bodyOf(c, object({ scene: oneOf('feedback') }));
      return answer(c, {
        accessToken: issue(c.var.user.account.id, c.var.sessionId),
        apiBaseUrl: new URL(c.req.url).origin,
        expiresInSeconds: tokenLifetime,
        apiVersion: 1,
        features: { attachments: true, voice: true, sse: true, transcription: true },
      });
    })
    .get('/api/support/v1/conversation', signedIn, (c) => {
      const { conversation } = c.var;
      const messages = [...conversation.messages.values()];
      return answer(c, {
        id: conversation.id,
        lastMessageAt: messages.at(-1)?.sentAt,
        unreadCount: conversation.unread.length,
        lastAdminMessageAt: messages.findLast(({ from }) => from === 'STAFF')?.sentAt,
      });
    })
    .get('/api/support/v1/conversation/messages', signedIn, (c) => answer(c, pageOf(c, c.var.conversation)))
    .post('/api/support/v1/conversation/messages', signedIn, async (c) => {
      const { conversation } = c.var;
      const { content, attachmentIds, replyToMessageId } = await bodyOf(c, draft);
      const attached = (attachmentIds ?? []).filter((attachment) => conversation.attachments.has(String(attachment)));
      if (!content && attached.length === 0) wrong('content', { zh: '不能为空', en: 'must not be empty' });
      const message = conversation.write({
        from: 'CUSTOMER',
        content: content ?? '',
        attachmentIds: attached,
        replyToId: replyToMessageId,
      });
      return answer(c, messageForCustomer(conversation, message));
    })
    .post('/api/support/v1/conversation/read', signedIn, (c) => {
      c.var.conversation.markRead();
      return answer(c, null);
    })
    .get('/api/support/v1/events', signedIn, (c) => {
      const { conversation, isOpen } = c.var;
      return eventStream(
        c,
        (send) =>
          conversations.listen((accountId, event) => {
            if (accountId === conversation.id) send(...messageEvent(conversation, event));
          }),
        isOpen,
      );
    });
}

function pageOf(c: Context, conversation: Conversation) {
  const { afterMessageId, beforeMessageId, limit } = c.req.query();
  const size = Math.min(Number(limit) || pageSize, pageSize);
  const messages = [...conversation.messages.values()];
  const after = afterMessageId === undefined ? undefined : messages.filter(({ id: one }) => one > Number(afterMessageId));
  const found = after ?? messages.filter(({ id: one }) => one < Number(beforeMessageId ?? Infinity));
  const page = after ? found.slice(0, size) : found.slice(-size);
  return {
    messages: page.map((message) => messageForCustomer(conversation, message)),
    hasMore: found.length > page.length,
    nextBeforeMessageId: page[0]?.id,
  };
}
