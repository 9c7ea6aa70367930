import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { testService } from './test-service';

test('settings reach the app as soon as their file changes, and only then', async () => {
  const { ask, dataFolder } = testService();
  const path = '/api/config/client';
  const first = await ask(path);
  expect(first.body.data).toMatchObject({ ttl: 60, configs: { 'fennostrada.application.readOnly': { value: false } } });
  const headers = { 'If-None-Match': first.headers.get('etag') ?? '' };
  expect((await ask(path, { headers })).status).toBe(304);

  writeFileSync(join(dataFolder, 'client-config.json'), '{"fennostrada.application.readOnly": true}');
  expect((await ask(path, { headers })).body.data.configs['fennostrada.application.readOnly'].value).toBe(true);
  writeFileSync(join(dataFolder, 'client-config.json'), '{"fennostrada.app');
  expect((await ask(path)).body.data.configs['fennostrada.application.readOnly'].value).toBe(true);
});

test('every answer tells the time, long ones travel compressed, and a request above a megabyte is refused', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { ask, signIn } = testService();
  const { token } = await signIn();
  const book = '/api/v2/fennostradas/the-red-kite/reader?contentLocale=en';
  const first = await ask(book, { token });
  vi.advanceTimersByTime(60_000);
  expect((await ask(book, { token })).body.timestamp).toBe(first.body.timestamp + 60_000);

  const compressed = await ask(book, { token, headers: { 'Accept-Encoding': 'gzip' } });
  expect(compressed.headers.get('content-encoding')).toBe('gzip');
  const known = { 'Accept-Encoding': 'gzip', 'If-None-Match': compressed.headers.get('etag') ?? '' };
  expect((await ask(book, { token, headers: known })).status).toBe(304);

  const tooMuch = { ownerUserId: 1, taps: ['x'.repeat(1024 * 1024)] };
  expect(await ask('/api/v1/learning/audio-taps', { token, body: tooMuch })).toMatchObject({
    status: 413,
    body: { errorCode: 'PAYLOAD_TOO_LARGE', timestamp: Date.now() },
  });
});

test('the guide is there in the languages of the app, and says which it is when another one is asked for', async () => {
  const { ask } = testService();
  for (const [query, language] of [
    ['', 'zh'],
    ['?language=en', 'en'],
    ['?language=ja', 'ja'],
    ['?language=pt-BR', 'pt-BR'],
    ['?language=ko', 'en'],
  ]) {
    expect((await ask(`/api/v1/product-guide${query}`)).body.data).toMatchObject({
      language,
      format: 'markdown',
      revision: expect.stringMatching(/^[0-9a-f]{64}$/),
      body: expect.stringContaining('\n## '),
    });
  }
});

test('a test can make chosen answers fail, a token expire, and an answer get lost after its request was carried out', async () => {
  const { ask, signIn } = testService();
  const { token } = await signIn();
  const profile = () => ask('/api/user/profile', { token });
  const fault = (body: object) => ask('/__test/faults', { body });

  await fault({ path: '/api/user/*', times: 2, status: 503, body: { message: 'busy' } });
  expect(await profile()).toMatchObject({ status: 503, body: { message: 'busy' } });
  expect((await ask('/api/config/client')).status).toBe(200);
  expect((await profile()).status).toBe(503);
  expect((await profile()).status).toBe(200);

  await fault({ path: '/api/user/profile', times: 1, malformed: true });
  await expect(profile()).rejects.toThrow(SyntaxError);

  await fault({ path: '/api/user/profile', times: 1, expireToken: true });
  expect((await profile()).status).toBe(401);
  expect((await profile()).status).toBe(401);

  const again = await signIn();
  expect((await ask('/api/user/profile', { token: again.token })).status).toBe(200);
  await fault({ path: '/api/user/profile', times: 1, status: 503, carriedOut: true });
  expect((await ask('/api/user/profile', { token: again.token })).status).toBe(503);
  await fault({ path: '/api/auth/logout', times: 1, dropped: true, carriedOut: true });
  await expect(ask('/api/auth/logout', { body: { refreshToken: again.refreshToken } })).rejects.toThrow('Dropped');
  expect((await ask('/api/user/profile', { token: again.token })).status).toBe(401);
});

test('an app from another port of this machine may call the service, a page from elsewhere may not', async () => {
  const { ask } = testService();
  const preflight = (origin: string) =>
    ask('/api/v2/fennostradas', {
      method: 'OPTIONS',
      headers: { Origin: origin, 'Access-Control-Request-Method': 'GET', 'Access-Control-Request-Headers': 'authorization' },
    });
  const own = await preflight('http://localhost:5173');
  expect(own.headers.get('access-control-allow-origin')).toBe('http://localhost:5173');
  expect(own.headers.get('access-control-allow-headers')).toMatch(/authorization.*x-client-info/i);
  expect((await preflight('https://example.org')).headers.get('access-control-allow-origin')).toBeNull();
});

test('what could not be saved is never reported as done', async () => {
  const { ask, signIn, dataFolder } = testService();
  const { token } = await signIn();
  rmSync(dataFolder, { recursive: true });
  const told = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const change = { method: 'PUT', token, body: { username: 'Anna' } };
  expect(await ask('/api/user/profile', change)).toMatchObject({ status: 500, body: { errorCode: 'INTERNAL_ERROR' } });
  expect(String(told.mock.calls)).toContain('was deleted');
});
