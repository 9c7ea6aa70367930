import { beforeAll, expect, test, vi } from 'vitest';
import { anything } from '../base/json';
import { SessionApi } from '../foundation/api-calls';
import { AuthenticatedApiClient } from '../foundation/api-client';
import { ApiSession } from '../foundation/api-session';
import { scriptedService } from '../foundation/scripted-service';
import { SessionTokenStore } from '../foundation/session-tokens';
import { plainCredentials } from '../foundation/test-core';
import { UserRecords } from '../foundation/user-records';
import { loadTexts, showTexts } from '../l10n/texts';
import { memoryPlatform } from '../platform/memory-platform';
import { AuthState } from './auth-state';
import { LastLoginMethodStore } from './last-login-method';
import { pendingWebOAuthStorageKey } from './sign-in-services';

beforeAll(async () => {
  await showTexts('en');
  await loadTexts('auth');
});

const answerFor = (id: unknown, token = `token ${String(id)}`) => ({
  token,
  refreshToken: `refresh ${String(id)}`,
  user: { id },
});
const refused = () => new Response(null, { status: 401 });
const offline = () => Promise.reject(new TypeError('Failed to fetch'));

/** One run of the app on a device, which the next run may find as this one left it. */
function launch(device = memoryPlatform()) {
  const { secureStore, marks, preferences } = device;
  const credentials = plainCredentials(secureStore);
  const tokens = new SessionTokenStore(credentials, marks, () => 'CN');
  const service = scriptedService({
    'GET /api/user/profile': ({ headers }) => ({ id: Number(headers.get('Authorization')?.split(' ').at(-1)) }),
    'POST /api/auth/token/refresh': refused,
    'POST /api/auth/logout': () => null,
  });
  const messages: string[] = [];
  const shared = {
    baseUrl: 'https://service.test',
    fetch: service.fetch,
    showMessage: (text: string) => void messages.push(text),
  };
  const apiSession = new ApiSession({ ...shared, tokens, onSessionLost: () => auth.endOrphanedSessionOnce() });
  const steps: string[] = [];
  const records = new UserRecords(preferences, device, credentials);
  const lastLoginMethod = new LastLoginMethodStore(preferences, 'CN');
  const api = new AuthenticatedApiClient({ ...shared, session: apiSession, headerSteps: [] });
  const auth: AuthState = new AuthState({
    api,
    apiSession,
    tokens,
    lastLoginMethod,
    records,
    forgetWebSignIn: () => secureStore.delete(pendingWebOAuthStorageKey),
    sayGoodbye: async () => void steps.push(`goodbye as ${auth.userId}`),
    recordAppOpen: async () => void steps.push(`open as ${auth.userId}`),
  });
  return { auth, api, tokens, service, messages, steps, records, lastLoginMethod, device };
}

test('a user who signed in is still signed in after the next start', async () => {
  const first = launch();
  await first.auth.restoreSession();
  expect([first.auth.signedIn, first.auth.sessionScopeKey, first.auth.currentSessionScopeKey]).toEqual([
    false,
    'anonymous:0',
    null,
  ]);
  await first.auth.signIn(async () => answerFor('42'), 'sms');
  expect([first.auth.userId, first.auth.currentSessionScopeKey]).toEqual(['42', '42:2']);

  const next = launch(first.device);
  await next.auth.restoreSession();
  expect([next.auth.currentSessionScopeKey, next.lastLoginMethod.readLastLoginMethod()]).toEqual(['42:0', 'sms']);
  expect([...first.steps, ...next.steps]).toEqual(['open as 42', 'open as 42']);
});

test('an update of the app takes nothing from the family that is signed in', async () => {
  const { auth, device, records } = launch();
  await auth.signIn(async () => answerFor(1));
  await records.clear('1');
  // Earlier versions listed no records and named no owner.
  await device.preferences.set('fennostrada_recent_books_v1', 'kite');
  const next = launch(device);
  await next.auth.restoreSession();
  expect([next.records.get('fennostrada_recent_books_v1'), next.records.owner]).toEqual(['kite', '1']);
});

test("another user's sign-in first ends the session of the one before and removes their records", async () => {
  const { auth, steps, records } = launch();
  await auth.signIn(async () => answerFor(1));
  await records.set('diary', 'mine');
  await auth.signIn(async () => answerFor(1, 'newer'));
  expect(records.get('diary')).toBe('mine');
  await auth.signIn(async () => answerFor(2));
  expect(steps).toEqual(['open as 1', 'open as 1', 'goodbye as 1', 'open as 2']);
  expect([records.get('diary'), records.owner]).toEqual([undefined, '2']);
});

test('an answer that comes after its page has closed, or after another sign-in, signs no user in', async () => {
  const { auth } = launch();
  let answer = (_: unknown) => undefined as void;
  const late = auth.signIn(() => new Promise((resolve) => (answer = resolve)), 'sms');
  await auth.signIn(async () => answerFor(2));
  answer(answerFor(1));
  expect([await late, auth.userId]).toEqual([null, '2']);

  await auth.logout();
  const page = new AbortController();
  const left = auth.signIn(async () => answerFor(1), 'sms', page.signal);
  page.abort();
  expect([await left, auth.signedIn]).toEqual([null, false]);
});

test('a sign-in that the device can not keep leaves no user signed in', async () => {
  const { auth, tokens, device, lastLoginMethod } = launch();
  device.secureStore.failure = new Error('full');
  await expect(auth.signIn(async () => answerFor(1), 'wechat')).rejects.toThrow('full');
  device.secureStore.failure = undefined;
  expect([auth.signedIn, await tokens.readAccessToken(), lastLoginMethod.readLastLoginMethod()]).toEqual([false, null, null]);
  await auth.signIn(async () => answerFor(1));
  expect(auth.userId).toBe('1');
});

test.each([
  [{ refreshToken: 'r', user: { id: 1 } }, 'Unexpected server response.'],
  [{ token: 't', user: 1 }, 'Unexpected server response.'],
  [{ token: 't', user: { id: 0 } }, '登录响应缺少有效用户标识'],
  [{ token: 't', user: { id: '1.5' } }, '登录响应缺少有效用户标识'],
])('the sign-in answer %j changes nothing', async (answer, message) => {
  const { auth, device } = launch();
  await expect(auth.signIn(async () => answer)).rejects.toThrow(message);
  expect([auth.sessionScopeKey, device.secureStore.values.size]).toEqual(['anonymous:0', 0]);
});

test.each([
  ['the service knows no more', refused, undefined, 'Your sign-in has expired. Please sign in again.'],
  [
    'the device can not read',
    refused,
    new Error('Installation credential could not be read'),
    "This device couldn't read or save",
  ],
])('a session that %s ends at the start, with a notice and without its data', async (_why, profile, failure, notice) => {
  const { device, auth } = launch();
  await auth.signIn(async () => answerFor(1), 'sms');
  const next = launch(device);
  await next.records.set('diary', 'mine');
  await next.records.set('answers', 'unsent');
  next.records.noteUnsent('1', 'answers', 'answers');
  next.service.answers['GET /api/user/profile'] = profile;
  device.secureStore.failure = failure;
  await next.auth.restoreSession();
  expect(next.auth.signedIn).toBe(false);
  expect(next.messages).toEqual([expect.stringContaining(notice)]);
  // A device that can't seal unsent work leaves it where it is.
  expect([next.records.get('diary'), next.records.get('answers')]).toEqual([undefined, failure && 'unsent']);
  expect(next.lastLoginMethod.readLastLoginMethod()).toBe(null);
  device.secureStore.failure = undefined;
  await next.auth.signIn(async () => answerFor(1));
  expect(next.records.get('answers')).toBe('unsent');
});

test.each([
  ['is out of reach', offline, refused],
  ['is down', () => new Response(null, { status: 503 }), refused],
  ['can not renew the token', refused, () => new Response(null, { status: 503 })],
])('a start while the service %s can be tried again and signs no user out', async (_state, profile, refresh) => {
  const { device, auth } = launch();
  await auth.signIn(async () => answerFor(1));
  const next = launch(device);
  const { answers } = next.service;
  const profileInOrder = answers['GET /api/user/profile'];
  Object.assign(answers, { 'GET /api/user/profile': profile, 'POST /api/auth/token/refresh': refresh });
  await expect(next.auth.restoreSession()).rejects.toThrow('暂时无法确认登录状态，请检查网络后重试');
  Object.assign(answers, { 'GET /api/user/profile': profileInOrder });
  await next.auth.restoreSession();
  expect([next.auth.userId, next.records.owner]).toEqual(['1', '1']);
});

test('when a request finds that the session is over, its page closes before it can show a failure', async () => {
  const { auth, api, service, device } = launch();
  await auth.signIn(async () => answerFor(1));
  service.answers['GET /api/user/profile'] = refused;
  // Devices take their time to remove the tokens.
  vi.spyOn(device.secureStore, 'delete').mockImplementation(() => new Promise((removed) => setTimeout(removed, 5)));
  const signedInAtFailure = api.get('/api/user/profile', anything).catch(() => auth.signedIn);
  expect(await signedInAtFailure).toBe(false);
});

test('a sign-out holds from its first moment, and what waited is still sent as the user who leaves', async () => {
  const first = launch();
  const { auth, api, tokens, service, device } = first;
  await auth.signIn(async () => answerFor(1), 'sms');
  await first.records.set('diary', 'mine');
  const own = new SessionApi(api, tokens.session);
  const leaving = auth.logout();
  const tappedTwice = auth.logout();
  const words = own.get('/api/user/profile', anything);
  expect(auth.signedIn).toBe(false);
  // The window closes now, and at the next start no user is signed in.
  await vi.waitFor(() => expect(device.secureStore.values.size).toBe(0));
  const next = launch(device);
  await next.auth.restoreSession();
  expect([next.auth.signedIn, next.records.get('diary')]).toEqual([false, undefined]);

  expect(await words).toEqual({ id: 1 });
  expect([await leaving, await tappedTwice]).toEqual([
    { revoked: true, unsent: [], kept: true },
    { revoked: true, unsent: [], kept: true },
  ]);
  expect(service.requests.filter(({ path }) => path === '/api/auth/logout')).toMatchObject([
    { body: { refreshToken: 'refresh 1' } },
  ]);
  await expect(own.get('/api/user/profile', anything)).rejects.toThrow('Session generation changed');
});

test('a sign-out ends after a few seconds, whatever the service does', async () => {
  vi.useFakeTimers();
  const { auth, service, records, lastLoginMethod } = launch();
  await auth.signIn(async () => answerFor(1), 'sms');
  await records.set('diary', 'mine');
  service.answers['POST /api/auth/logout'] = () => new Promise(() => undefined);
  const leaving = auth.logout();
  const next = auth.signIn(async () => answerFor(2));
  await vi.advanceTimersByTimeAsync(6_000);
  expect([await leaving, records.get('diary')]).toEqual([{ revoked: false, unsent: [], kept: true }, undefined]);
  expect((await next)?.userId).toBe('2');
  expect(lastLoginMethod.readLastLoginMethod()).toBe('sms');
  vi.useRealTimers();
});

test('a sign-in waits until the data of the last session is removed, and tries that again if it failed', async () => {
  const { auth, records, device } = launch();
  await auth.signIn(async () => answerFor(1));
  await records.set('diary', 'mine');
  device.preferences.refusing = true;
  const end = auth.endOrphanedSessionOnce();
  const again = auth.endOrphanedSessionOnce();
  await expect(end).rejects.toThrow('could not be');
  await expect(again).rejects.toThrow('could not be');
  device.preferences.refusing = false;
  await auth.signIn(async () => answerFor(2));
  expect([records.get('diary'), records.owner]).toEqual([undefined, '2']);
});

test('of a deleted account nothing waits on the device, also when its session had ended before; the next user stays', async () => {
  const { auth, records } = launch();
  await auth.signIn(async () => answerFor(1));
  await records.set('answers', 'unsent');
  records.noteUnsent('1', 'answers', 'answers');
  await auth.endOrphanedSessionOnce();
  await auth.signIn(async () => answerFor(2));
  await auth.endSessionForAccountDeletion('1');
  expect(auth.userId).toBe('2');
  await auth.signIn(async () => answerFor(1));
  expect(records.get('answers')).toBeUndefined();
  await auth.endSessionForAccountDeletion('1');
  expect(auth.signedIn).toBe(false);
});

test('new tokens are taken over for the signed-in user only', async () => {
  const { auth, tokens } = launch();
  await auth.signIn(async () => answerFor(1));
  await expect(auth.rotateAuthenticatedTokens(answerFor(2))).rejects.toThrow('认证操作返回了不一致的用户');
  const key = auth.currentSessionScopeKey;
  await auth.rotateAuthenticatedTokens(answerFor(1, 'newer'));
  expect([await tokens.readAccessToken(), auth.isSameSessionScope(key)]).toEqual(['newer', true]);
});
