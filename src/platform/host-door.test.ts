import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { hostedPlatform, type HostDoor } from './host-door';
import { memoryPlatform } from './memory-platform';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const hosted = (invoke: HostDoor['invoke']) =>
  hostedPlatform(memoryPlatform(), { operatingSystem: 'iOS', signIns: ['apple', 'wechat'], invoke });

const failing = (failure: object) => () => Promise.reject(Object.assign(new Error(), failure));

test.each([
  ['does not know the method', failing({ code: 'missing' }), { name: 'MissingPluginException' }],
  ['knows no codes', failing({}), { name: 'MissingPluginException' }],
  ['fails', failing({ code: 42, message: 'Full' }), { name: 'PlatformException', code: '42', message: 'Full' }],
  ['never answers', () => new Promise(() => undefined), { name: 'PlatformException', code: 'timeout' }],
])('a host that %s gives an error that the pages know', async (_, invoke, error) => {
  const failure = expect(hosted(invoke).host.invoke('app_update', 'canOpenMarket')).rejects.toMatchObject(error);
  await vi.advanceTimersByTimeAsync(5_000);
  await failure;
});

const late = (answer: unknown, milliseconds: number) => () => new Promise((resolve) => setTimeout(resolve, milliseconds, answer));

test('an old phone may take longer to open WeChat', async () => {
  const request = { scope: 'snsapi_userinfo', state: 'abc', nonAutomatic: false };
  const opened = hosted(late(true, 9_000)).providers.wechat?.sendAuthorization(request);
  await vi.advanceTimersByTimeAsync(9_000);
  expect(await opened).toBe(true);
});

test('a guardian may take longer to sign in, and Apple may leave something out', async () => {
  const credential = hosted(late({ authorizationCode: 'abc' }, 50_000)).providers.apple?.authorize();
  await vi.advanceTimersByTimeAsync(50_000);
  expect(await credential).toEqual({ authorizationCode: 'abc', identityToken: '' });
  const closed = hosted(failing({ code: 'cancelled' })).providers.apple;
  await expect(closed?.authorize()).rejects.toMatchObject({ name: 'AppleCancelledError' });
});
