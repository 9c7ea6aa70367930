import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { ApiRequestError } from '../foundation/api';
import { scriptedApi, scriptedService } from '../foundation/scripted-service';
import { loadTexts, showTexts } from '../l10n/texts';
import { downloadAttachmentBytes } from './attachment-download';
import { SupportChatApiClient } from './support-chat-api-client';
import { supportErrorMessage } from './support-error-message';
import { parseSupportSession, SupportSessionProvider } from './support-session';

beforeAll(async () => {
  await showTexts('en');
  await loadTexts('support-chat');
});
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const answer = {
  accessToken: ' a ',
  apiBaseUrl: 'https://support.test//',
  expiresInSeconds: 60,
  apiVersion: 1,
  features: { sse: 'true' },
};

test('an incomplete support session is refused, and only features that are clearly switched on are offered', () => {
  expect(parseSupportSession(answer)).toMatchObject({
    accessToken: 'a',
    baseUrl: 'https://support.test/api/support/v1',
    features: { sse: false, attachments: false },
  });
  for (const [wrong, reason] of [
    [{ expiresInSeconds: 0 }, 'missing required fields'],
    // The token would go to the host from which the app was loaded.
    [{ apiBaseUrl: '///' }, 'missing required fields'],
    [{ apiVersion: 2 }, 'version: 2'],
  ] as const) {
    expect(() => parseSupportSession({ ...answer, ...wrong })).toThrow(reason);
  }
});

/** A support service that accepts the newest token alone. */
function setUp(answers: Parameters<typeof scriptedService>[0] = {}) {
  let issued = 0;
  const app = scriptedApi({
    'POST /api/support/session': () => ({ ...answer, accessToken: `token ${(issued += 1)}`, expiresInSeconds: 600 }),
  });
  const support = scriptedService({
    '*': ({ headers }) =>
      headers.get('Authorization') === `Bearer token ${issued}` ? { data: 'yes' } : new Response(null, { status: 401 }),
    ...answers,
  });
  const client = new SupportChatApiClient({
    fetch: support.fetch,
    provider: new SupportSessionProvider(app.api),
    isSupportEntryEnabled: () => true,
    signal: new AbortController().signal,
  });
  const ask = async () => (await client.request('GET', '/conversation')).data;
  return { app, support, client, ask, revoke: () => (issued += 1) };
}

test('one session serves for all, is renewed before it ends, and once for all whose token is refused', async () => {
  const { app, ask, revoke } = setUp();
  expect(await Promise.all([ask(), ask()])).toEqual(['yes', 'yes']);
  vi.setSystemTime(Date.now() + 580_000);
  await ask();
  expect(app.requests).toHaveLength(2);
  revoke();
  expect(await Promise.all([ask(), ask(), ask()])).toEqual(['yes', 'yes', 'yes']);
  expect(app.requests).toHaveLength(3);
});

test('when a new token is refused, too, the request fails instead of trying for ever', async () => {
  const { support, ask } = setUp({ '*': () => new Response(null, { status: 401 }) });
  await expect(ask()).rejects.toMatchObject({ status: 401 });
  expect(support.requests).toHaveLength(2);
});

test('a file comes from its signed address, which never learns the token; an expired one is renewed, a broken one passed by', async () => {
  let signed = 0;
  const { client, support } = setUp({
    'GET /api/support/v1/attachments/5/download-url': () => ({ attachmentId: 5, url: `https://files.test/${(signed += 1)}` }),
    'GET /1': () => new Response('expired', { status: 403 }),
    'GET /2': () => new Response('photo'),
    'GET /3': () => new Response(null, { status: 500 }),
    'GET /api/support/v1/attachments/5/content': () => new Response('content'),
  });
  const read = async () => (await downloadAttachmentBytes(client, { attachmentId: '5', mime: 'image/png' })).text();
  expect([await read(), await read()]).toEqual(['photo', 'content']);
  const outside = support.requests.filter(({ path }) => /^\/\d$/.test(path));
  expect(outside.map(({ path, headers }) => [path, headers.get('Authorization')])).toEqual([
    ['/1', null],
    ['/2', null],
    ['/3', null],
  ]);
});

test('the sign-in page of a hotel is neither kept nor saved in place of a file', async () => {
  const page = () => new Response('<h1>Welcome</h1>', { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
  const { client } = setUp({
    'GET /api/support/v1/attachments/5/download-url': () => ({ attachmentId: 5, url: 'https://files.test/1' }),
    'GET /1': page,
    'GET /api/support/v1/attachments/5/content': page,
  });
  const saved = downloadAttachmentBytes(client, { attachmentId: '5', mime: 'application/pdf' });
  await expect(saved).rejects.toThrow('A page came');
  expect(await (await downloadAttachmentBytes(client, { attachmentId: '5', mime: 'text/html' })).text()).toContain('Welcome');
});

const refusal = (status: number, body?: unknown) => new ApiRequestError('badResponse', { status, body });

test.each([
  ['silence', new ApiRequestError('receiveTimeout'), 'The network timed out. Please try again later.'],
  ['a limit of the service', refusal(413, { message: 'Maximum upload size exceeded; 10' }), 'within the size limit'],
  ['a limit of something in between', refusal(413), 'choose a smaller file'],
  ['a refusal with its reason', refusal(404, { message: ' Gone fishing ' }), /^Gone fishing$/],
  ['the page of a gateway', refusal(502, '<html>'), 'The server is busy'],
  ['a fault of the app', new TypeError('x is undefined'), 'Network request failed'],
])('%s is told in words for a guardian', (_, error, told) => {
  expect(supportErrorMessage(error)).toMatch(told);
});
