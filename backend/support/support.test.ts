import { expect, test } from 'vitest';
import { testService } from '../test-service';

async function openConversation() {
  const service = testService();
  const { ask, signIn } = service;
  const { token: appToken, refreshToken, user } = await signIn();
  const session = await ask('/api/support/session', { token: appToken, body: { scene: 'feedback' } });
  const { accessToken: token, apiBaseUrl } = session.body.data;
  const base = `${apiBaseUrl}/api/support/v1`;
  const desk = `/api/support/desk/families/${user.id}`;
  return {
    ...service,
    appToken,
    refreshToken,
    token,
    base,
    desk,
    write: async (content: string) => (await ask(`${base}/conversation/messages`, { token, body: { content } })).body.data,
    answer: async (content: string) => (await ask(`${desk}/messages`, { body: { content } })).body.data,
    read: async (query = '') => (await ask(`${base}/conversation/messages${query}`, { token })).body.data,
    unread: async () => (await ask(`${base}/conversation`, { token })).body.data.unreadCount,
  };
}

test('a family and the desk read the same conversation, page by page, and answers count until they are read', async () => {
  const { ask, write, answer, read, unread, token, base, desk } = await openConversation();
  const first = await write('Hello');
  for (let number = 1; number <= 60; number += 1) await answer(`Answer ${number}`);
  const newest = await read();
  expect([newest.messages.length, newest.hasMore, newest.messages.at(-1).content]).toEqual([50, true, 'Answer 60']);
  const older = await read(`?beforeMessageId=${newest.nextBeforeMessageId}`);
  expect([older.messages.length, older.hasMore, older.messages[0].mine]).toEqual([11, false, true]);
  const after = await read(`?afterMessageId=${first.id}`);
  expect([after.messages[0].content, after.hasMore]).toEqual(['Answer 1', true]);

  expect(await unread()).toBe(60);
  await ask(`${desk}/messages/${newest.messages[0].id}/recall`, { method: 'POST' });
  expect(await unread()).toBe(59);
  expect((await read()).messages[0]).toMatchObject({ content: '', status: 'RECALLED' });
  await ask(`${base}/conversation/read`, { token, method: 'POST' });
  expect(await unread()).toBe(0);
});

test('the tokens of support and of the app are not interchangeable, and a sign-out ends both, and the stream of events', async () => {
  const { ask, answer, appToken, refreshToken, token, base } = await openConversation();
  const events = ask(`${base}/events`, { token });
  await answer('For the family');
  expect((await ask(`${base}/conversation`, { token: appToken })).status).toBe(401);
  expect((await ask('/api/user/profile', { token })).status).toBe(401);
  expect((await ask(`${base}/conversation`, { token })).status).toBe(200);
  await ask('/api/auth/logout', { body: { refreshToken } });
  expect((await ask(`${base}/conversation`, { token })).status).toBe(401);
  await answer('Not for a stranger');
  const { body: heard } = await events;
  expect([heard.includes('For the family'), heard.includes('stranger')]).toEqual([true, false]);
});

test('a file can be taken back until a message carries it, and a browser never opens one that could run', async () => {
  const { ask, token, base, read } = await openConversation();
  const upload = async (name = 'photo.png', type = 'image/png') => {
    const form = new FormData();
    form.set('file', new File(['<script>'], name, { type }));
    return (await ask(`${base}/conversation/attachments`, { token, body: form })).body.data.attachmentId;
  };
  const takeBack = async (id: number) => (await ask(`${base}/attachments/${id}`, { token, method: 'DELETE' })).status;
  expect(await takeBack(await upload())).toBe(200);
  const sent = await upload();
  await ask(`${base}/conversation/messages`, { token, body: { attachmentIds: [sent] } });
  expect(await takeBack(sent)).toBe(409);
  expect((await read()).messages[0].attachments).toHaveLength(1);

  const typeOf = async (id: number) => {
    const { url } = (await ask(`${base}/attachments/${id}/download-url`, { token })).body.data;
    return (await ask(url)).headers.get('content-type');
  };
  const files = [sent, await upload('page.html', 'text/html'), await upload('drawing.svg', 'image/svg+xml')];
  const plain = 'application/octet-stream';
  expect(await Promise.all(files.map(typeOf))).toEqual(['image/png', plain, plain]);
});
