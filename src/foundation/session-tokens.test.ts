import { expect, test, vi } from 'vitest';
import { delay } from '../base/timing';
import { memoryPlatform } from '../platform/memory-platform';
import { SessionTokenStore } from './session-tokens';

function start(region = 'CN', device = memoryPlatform()) {
  const { secureStore, marks } = device;
  const credentials = {
    readInstallationCredential: (key: string) => secureStore.read(key),
    writeInstallationCredential: (key: string, value: string) => secureStore.write(key, value),
    deleteInstallationCredential: (key: string) => secureStore.delete(key),
  };
  return { secureStore, device, tokens: new SessionTokenStore(credentials, marks, () => region) };
}

test('tokens outlive the app, but not a move to another region', async () => {
  const { tokens, device } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  expect(await start('CN', device).tokens.readAccessToken()).toBe('a');
  await expect(start('GLOBAL', device).tokens.readRefreshToken()).rejects.toThrow('Session service mismatch');
});

test('a sign-in without a refresh token leaves none from before', async () => {
  const { tokens } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  await tokens.beginSession({ token: 'b', refreshToken: null });
  expect([await tokens.readAccessToken(), await tokens.readRefreshToken()]).toEqual(['b', null]);
});

test('a session goes on when the device can no longer read what it has stored, also after a new start', async () => {
  const { tokens, secureStore, device } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  const { tokens: restored } = start('CN', device);
  await restored.readAccessToken();
  await delay(0);
  secureStore.failure = new Error('full');
  expect([await tokens.readRefreshToken(), await restored.readRefreshToken()]).toEqual(['r', 'r']);
});

test('a clear wins over every save and read that overlaps it', async () => {
  const { tokens, secureStore } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  const read = tokens.readRefreshToken();
  const save = tokens.beginSession({ token: 'b', refreshToken: 's' });
  const clear = tokens.clearSessionTokens();
  await expect(tokens.beginSession({ token: 'c', refreshToken: null })).rejects.toThrow('Session cleanup is still running');
  await expect(save).rejects.toThrow('Session was invalidated during token persistence');
  await clear;
  expect([await read, await tokens.readAccessToken(), secureStore.values.size]).toEqual([null, null, 0]);
});

test('tokens that can not be removed are not used any more all the same', async () => {
  const { tokens, secureStore } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  secureStore.failure = new Error('locked');
  await expect(tokens.clearSessionTokens()).rejects.toThrow('locked');
  secureStore.failure = undefined;
  expect([await tokens.readAccessToken(), await tokens.readRefreshToken()]).toEqual([null, null]);
});

test('a sign-out holds although the app is closed before anything is removed', async () => {
  const { tokens, secureStore, device } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  const removal = vi.spyOn(secureStore, 'delete').mockImplementation(() => new Promise(() => undefined));
  void tokens.leaveSession();
  removal.mockRestore();
  const next = start('CN', device).tokens;
  expect([await next.readAccessToken(), await next.readRefreshToken(), secureStore.values.size]).toEqual([null, null, 0]);
  await next.beginSession({ token: 'b', refreshToken: null });
  expect(await start('CN', device).tokens.readAccessToken()).toBe('b');
});

test('new tokens that are being stored during a sign-out serve only to end that session', async () => {
  const { tokens } = start();
  await tokens.beginSession({ token: 'a', refreshToken: 'r' });
  const save = tokens.saveAccessToken(tokens.session, { token: 'b', refreshToken: 's' });
  // The first of them is on its way to the device.
  await Promise.resolve();
  const removal = tokens.leaveSession();
  await Promise.all([save, removal]);
  expect([await tokens.readAccessToken(), await tokens.readLeavingRefreshToken()]).toEqual([null, 's']);
});
