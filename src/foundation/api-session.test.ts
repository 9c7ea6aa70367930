import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { StorageError } from '../base/errors';
import { anything, object, text } from '../base/json';
import { showTexts } from '../l10n/texts';
import { memoryPlatform } from '../platform/memory-platform';
import type { ApiRequestError } from './api';
import { AuthenticatedApiClient } from './api-client';
import { ApiSession } from './api-session';
import { RuntimeMessages } from './runtime-messages';
import { scriptedService, type ReceivedRequest } from './scripted-service';
import { SessionTokenStore } from './session-tokens';

const expiredNotice = 'Your sign-in has expired. Please sign in again.';
const storageNotice =
  "This device couldn't read or save your sign-in info. Please sign in again; your saved data isn't affected.";
const renewalNotice = "Network error: couldn't renew your session. Please try again later.";

beforeAll(() => showTexts('en'));
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const network = () => new Promise((resolve) => setTimeout(resolve, 100));

/** A device before a service that gives each user tokens such as "mila 1" and notes who does what. */
function start() {
  const { secureStore, marks, device } = memoryPlatform();
  const tokens = new SessionTokenStore(
    {
      readInstallationCredential: (key) => secureStore.read(key),
      writeInstallationCredential: (key, value) => secureStore.write(key, value),
      deleteInstallationCredential: (key) => secureStore.delete(key),
    },
    marks,
    () => 'CN',
  );
  const accepted = new Set<string>();
  const done: { readonly as: string; readonly what: unknown }[] = [];
  let issued = 0;
  const issue = (user: string) => {
    const token = `${user} ${++issued}`;
    accepted.add(token);
    return { token, refreshToken: `${user} again` };
  };
  const refused = () => Response.json({ errorCode: 'TOKEN_EXPIRED' }, { status: 401 });
  const bearer = ({ headers }: ReceivedRequest) => headers.get('Authorization')?.replace('Bearer ', '') ?? '';
  const service = scriptedService({
    'POST /api/do': async (request) => {
      const inTime = accepted.has(bearer(request));
      await network();
      if (!inTime) return refused();
      done.push({ as: bearer(request).split(' ')[0] ?? '', what: request.body });
      return { by: bearer(request) };
    },
    'POST /api/auth/token/refresh': async ({ body }) => {
      await network();
      return issue(object({ refreshToken: text })(body).refreshToken.split(' ')[0] ?? '');
    },
  });
  const messages: string[] = [];
  const runtime = new RuntimeMessages(device);
  runtime.attachMessagePresenter((message) => void messages.push(message));
  const onSessionLost = vi.fn(async () => undefined);
  const shared = {
    baseUrl: 'https://service.test',
    fetch: service.fetch,
    showMessage: runtime.showRuntimeMessage,
  };
  const session = new ApiSession({ ...shared, tokens, onSessionLost });
  const api = new AuthenticatedApiClient({ ...shared, session, headerSteps: [] });
  return {
    api,
    session,
    tokens,
    secureStore,
    device,
    service,
    messages,
    onSessionLost,
    done,
    accepted,
    signIn: (user: string) => tokens.beginSession(issue(user)),
    act: (what: string) => api.post('/api/do', what, object({ by: text })),
    refreshes: () => service.requests.filter(({ path }) => path.endsWith('/refresh')).length,
  };
}

/** A token that tells when it ends, in seconds from now. */
const endingIn = (seconds: number) => `h.${btoa(JSON.stringify({ exp: Date.now() / 1000 + seconds }))}.s`;

async function settled<T>(work: Promise<T>): Promise<PromiseSettledResult<T>> {
  const [result] = await Promise.all([Promise.allSettled([work]), vi.runAllTimersAsync()]);
  return result[0];
}

test('requests whose token has expired share one renewal, also those that are refused late', async () => {
  const { signIn, act, accepted, refreshes } = start();
  await signIn('mila');
  accepted.clear();
  const early = Array.from({ length: 50 }, (_, index) => act(`early ${index}`));
  await vi.advanceTimersByTimeAsync(60);
  const late = Array.from({ length: 50 }, (_, index) => act(`late ${index}`));
  await vi.runAllTimersAsync();
  const answers = await Promise.all([...early, ...late]);
  expect(new Set(answers.map(({ by }) => by))).toEqual(new Set(['mila 2']));
  expect(refreshes()).toBe(1);
});

test('a renewal that ends after the sign-out leaves no tokens behind', async () => {
  const { signIn, act, accepted, tokens, secureStore, messages, refreshes } = start();
  await signIn('mila');
  accepted.clear();
  const request = Promise.allSettled([act('read')]);
  await vi.advanceTimersByTimeAsync(150);
  expect(refreshes()).toBe(1);
  await tokens.clearSessionTokens();
  await vi.runAllTimersAsync();
  expect(await request).toMatchObject([{ reason: { kind: 'cancel', message: 'Session generation changed' } }]);
  expect(secureStore.values.size).toBe(0);
  expect(messages).toEqual([]);
});

test('while tokens expire and two users take turns, no request is lost without an error or sent as the other user', async () => {
  const { signIn, act, accepted, done, service } = start();
  const refresh = service.answers['POST /api/auth/token/refresh'];
  const renewing = new Set<unknown>();
  service.answers['POST /api/auth/token/refresh'] = async (request) => {
    const { refreshToken } = object({ refreshToken: text })(request.body);
    expect(renewing).not.toContain(refreshToken);
    renewing.add(refreshToken);
    return Promise.resolve(refresh?.(request)).finally(() => renewing.delete(refreshToken));
  };
  const results: Promise<PromiseSettledResult<unknown>[]>[] = [];
  for (let round = 0; round < 60; round++) {
    const user = round % 20 < 10 ? 'mila' : 'theo';
    if (round % 10 === 0) await signIn(user);
    results.push(Promise.allSettled(Array.from({ length: 10 }, (_, index) => act(`${user} ${round} ${index}`))));
    await vi.advanceTimersByTimeAsync((round * 37) % 90);
    if (round % 3 === 0) accepted.clear();
  }
  await vi.runAllTimersAsync();
  const outcomes = (await Promise.all(results)).flat();
  expect(outcomes).toHaveLength(600);
  // Only those that were on their way when the other user signed in end without an answer.
  const failures = outcomes
    .filter((outcome) => outcome.status === 'rejected')
    .map(({ reason }) => (reason as ApiRequestError).kind);
  expect(new Set(failures)).toEqual(new Set(['cancel']));
  expect(outcomes.slice(-100).filter(({ status }) => status === 'rejected')).toEqual([]);
  expect(done.filter(({ as, what }) => !String(what).startsWith(as))).toEqual([]);
});

test.each([
  ['more than five minutes before its end', 302, 0],
  ['less than five minutes before its end', 299, 1],
  ['after its end', -1, 1],
])('a token is sent as it is or renewed first: %s', async (_when, seconds, renewals) => {
  const { tokens, act, accepted, refreshes, done } = start();
  const token = endingIn(seconds);
  accepted.add(token);
  await tokens.beginSession({ token, refreshToken: 'mila again' });
  await settled(act('read'));
  expect([refreshes(), done.length]).toEqual([renewals, 1]);
});

test('a token that is due as soon as it comes is used until the service refuses it', async () => {
  const { signIn, act, accepted, service, refreshes } = start();
  await signIn('mila');
  accepted.clear();
  service.answers['POST /api/auth/token/refresh'] = () => {
    const token = endingIn(60);
    accepted.add(token);
    return { data: { token, refreshToken: 'mila again' }, code: 200, message: 'ok' };
  };
  for (let count = 0; count < 3; count++) expect(await settled(act('read'))).toMatchObject({ status: 'fulfilled' });
  expect(refreshes()).toBe(1);
});

test('a token that is still good is used when the service is silent about the next one', async () => {
  const { act, accepted, tokens, service, refreshes } = start();
  const token = endingIn(200);
  accepted.add(token);
  await tokens.beginSession({ token, refreshToken: 'mila again' });
  service.answers['POST /api/auth/token/refresh'] = () => new Promise(() => undefined);
  const answer = act('read');
  await vi.advanceTimersByTimeAsync(6_000);
  expect([await answer, refreshes()]).toEqual([{ by: token }, 1]);
});

test.each([
  [3, 'fulfilled'],
  [4, 'rejected'],
])('a request that is slower than its tokens live goes through with the new token number %i: %s', async (accept, status) => {
  const { signIn, act, accepted, service, refreshes } = start();
  await signIn('mila');
  accepted.clear();
  service.answers['POST /api/auth/token/refresh'] = () => {
    const token = endingIn(-refreshes());
    if (refreshes() === accept) accepted.add(token);
    return { token, refreshToken: 'mila again' };
  };
  expect(await settled(act('read'))).toMatchObject({ status });
  expect(refreshes()).toBe(3);
});

test.each([
  ['a refused renewal', () => Response.json({ errorCode: 'TOKEN_EXPIRED' }, { status: 400 })],
  ['a refusal in an answer that looks like a success', () => ({ code: 401, message: 'no', data: null })],
  ['a new token that is refused as well', () => ({ token: 'worthless', refreshToken: 'mila again' })],
])('%s ends the session for all requests that wait, and the user reads why, once', async (_case, refresh) => {
  const { signIn, act, accepted, service, messages, secureStore, onSessionLost } = start();
  await signIn('mila');
  accepted.clear();
  service.answers['POST /api/auth/token/refresh'] = refresh;
  const results = await settled(Promise.allSettled([act('one'), act('two'), act('three')]));
  expect(results).toMatchObject({ value: Array.from({ length: 3 }, () => ({ reason: { status: 401 } })) });
  expect(messages).toEqual([expiredNotice]);
  expect(onSessionLost).toHaveBeenCalledOnce();
  expect(secureStore.values.size).toBe(0);

  await signIn('theo');
  expect(await settled(act('next'))).toMatchObject({ status: 'fulfilled' });
  expect(messages).toHaveLength(1);
});

test('a service that can not renew the token now is asked again after five seconds, also when the clock is changed', async () => {
  const { signIn, act, accepted, service, messages, refreshes, tokens } = start();
  await signIn('mila');
  accepted.clear();
  const refresh = service.answers['POST /api/auth/token/refresh'];
  service.answers['POST /api/auth/token/refresh'] = () => new Response('<h1>Bad gateway</h1>', { status: 502 });
  for (let count = 0; count < 3; count++) {
    const result = Promise.allSettled([act('read')]);
    await vi.advanceTimersByTimeAsync(1000);
    expect(await result).toMatchObject([{ reason: { status: 401, body: { message: renewalNotice } } }]);
  }
  expect([refreshes(), messages]).toEqual([1, [renewalNotice]]);
  expect(await tokens.readAccessToken()).toBe('mila 1');

  if (refresh) service.answers['POST /api/auth/token/refresh'] = refresh;
  vi.setSystemTime(Date.now() - 86_400_000);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await settled(act('read'))).toMatchObject({ status: 'fulfilled' });
});

test('what the app asks for by itself fails without a word when the token can not be renewed', async () => {
  const { api, signIn, act, accepted, service, messages, device } = start();
  await signIn('mila');
  accepted.clear();
  service.answers['POST /api/auth/token/refresh'] = () => Promise.reject(new TypeError('Failed to fetch'));
  device.isTouched = () => false;
  expect(await settled(act('open'))).toMatchObject({ status: 'rejected' });
  expect(messages).toEqual([]);
  // While a child taps, too; but a person who waits for the same renewal hears why it failed.
  device.isTouched = () => true;
  const sendAnswers = () => api.post('/api/do', 'answers', anything, { unasked: true });
  await vi.advanceTimersByTimeAsync(5_000);
  await settled(sendAnswers());
  expect(messages).toEqual([]);
  await vi.advanceTimersByTimeAsync(5_000);
  await settled(Promise.allSettled([sendAnswers(), act('open')]));
  expect(messages).toEqual([renewalNotice]);
});

test.each(['/api/auth/token/refresh', '/api/do'] as const)(
  'a page that a network shows in place of the answer of %s ends no session, whatever its status',
  async (path) => {
    const { signIn, act, accepted, service, tokens, onSessionLost } = start();
    await signIn('mila');
    accepted.clear();
    const answer = service.answers[`POST ${path}`];
    service.answers[`POST ${path}`] = () => new Response('<h1>Pay for your room first</h1>', { status: 401 });
    expect(await settled(act('read'))).toMatchObject({ status: 'rejected' });
    expect([await tokens.readRefreshToken(), onSessionLost.mock.calls]).toEqual(['mila again', []]);
    service.answers[`POST ${path}`] = answer;
    await vi.advanceTimersByTimeAsync(5000);
    expect(await settled(act('read'))).toMatchObject({ status: 'fulfilled' });
  },
);

test('a token that can not be read signs out with a notice, and the user can sign in again', async () => {
  const { signIn, act, messages, secureStore, session } = start();
  secureStore.values.set('fennostrada_token', 'sealed for another installation');
  secureStore.failure = new Error('Installation credential could not be read');
  expect(await settled(session.prepareTokens())).toMatchObject({ reason: { status: 401 } });
  expect(messages).toEqual([storageNotice]);

  secureStore.failure = undefined;
  expect(await session.prepareTokens()).toBe(false);
  await signIn('mila');
  expect(await settled(act('read'))).toMatchObject({ status: 'fulfilled' });
});

test('on a full device a session goes on with new tokens, also after a restart', async () => {
  const { signIn, act, accepted, messages, secureStore, service, tokens } = start();
  await signIn('mila');
  accepted.clear();
  const write = vi.spyOn(secureStore, 'write').mockRejectedValue(new StorageError('full'));
  expect(await settled(act('read'))).toMatchObject({ status: 'fulfilled' });
  accepted.clear();
  expect(await settled(act('answer'))).toMatchObject({ status: 'fulfilled' });
  expect([messages, write.mock.calls.length]).toEqual([[], 2]);
  expect(service.requests.at(-1)?.headers.get('Authorization')).toBe('Bearer mila 3');
  expect(await tokens.readRefreshToken()).toBe('mila again');
});

test('without a session the refusal goes to the caller, and the user reads nothing of an expired sign-in', async () => {
  const { api, signIn, messages, refreshes, service } = start();
  expect(await settled(api.post('/api/do', null, anything))).toMatchObject({ reason: { status: 401 } });
  await signIn('mila');
  expect(await settled(api.post('/api/do', null, anything, { noAuth: true }))).toMatchObject({ reason: { status: 401 } });
  expect(service.requests.map(({ headers }) => headers.get('Authorization'))).toEqual([null, null]);
  expect([refreshes(), messages]).toEqual([0, []]);
});
