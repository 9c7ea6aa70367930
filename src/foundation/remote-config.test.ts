import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Store } from '../base/store';
import type { LifecycleState } from '../platform/lifecycle';
import { MemoryPreferences } from '../platform/memory-platform';
import { AuthenticatedApiClient } from './api-client';
import { readAppFeatureFlags } from './feature-flags';
import { RemoteConfigStore } from './remote-config';
import { scriptedService, type ScriptedAnswer } from './scripted-service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const path = 'GET /api/config/client';
const noAnswer = () => new Promise(() => undefined);
const offline = () => {
  throw new TypeError('Failed to fetch');
};
const notModified = () => new Response(null, { status: 304 });
const values =
  (configs: Readonly<Record<string, unknown>>, rest: object = {}) =>
  () => ({
    configs: Object.fromEntries(Object.entries(configs).map(([key, value]) => [key, { value }])),
    ...rest,
  });

async function start(answer: ScriptedAnswer, preferences = new MemoryPreferences()) {
  const service = scriptedService({ [path]: answer });
  const api = new AuthenticatedApiClient({
    baseUrl: 'https://service.test',
    fetch: service.fetch,
    session: { authorize: () => Promise.reject(new Error('The configuration is for everybody')) },
    headerSteps: [],
    showMessage: () => undefined,
  });
  const config = new RemoteConfigStore(api, preferences, 'config');
  const notified = vi.fn();
  config.remoteConfigNotifier.subscribe(notified);
  const ready = config.initializeRemoteConfig();
  const lifecycle = new Store<LifecycleState>('resumed');
  config.keepFresh(lifecycle);
  await vi.advanceTimersByTimeAsync(0);
  return { ...service, config, preferences, notified, ready, lifecycle };
}

test('values are read as what the caller needs, or as the default', async () => {
  const { config } = await start(
    values({ yes: ' TRUE ', zero: 0, odd: 'yes', half: '0.5', none: null, listed: '["a","b"]', item: { a: 1 }, word: 'a,b' }),
  );
  expect([config.remoteConfigBool('yes'), config.remoteConfigBool('zero', true), config.remoteConfigBool('odd', true)]).toEqual([
    true,
    false,
    true,
  ]);
  expect([config.remoteConfigDouble('half'), config.remoteConfigDouble('word'), config.remoteConfigDouble('?')]).toEqual([
    0.5, 1, 1,
  ]);
  expect([config.remoteConfigString('none', 'default'), config.remoteConfigString('zero')]).toEqual(['default', '0']);
  expect([config.remoteConfigEntry('listed'), config.remoteConfigEntry('word')]).toEqual([['a', 'b'], null]);
  expect([config.readRemoteConfigObject('item'), config.readRemoteConfigObject('listed')]).toEqual([{ a: 1 }, null]);
  expect(config.remoteConfigHasKey('none') && !config.remoteConfigHasKey('toString')).toBe(true);
});

test('values that have expired are fetched again while the app is seen, and reading them sends nothing', async () => {
  const { config, answers, requests, notified, lifecycle } = await start(values({ word: 'old' }, { ttl: 0, version: '7' }));
  answers[path] = notModified;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(requests[1]?.headers.get('If-None-Match')).toBe('"7"');
  expect(notified).toHaveBeenCalledTimes(1);

  answers[path] = values({ word: 'old' }, { ttl: 0, version: '7' });
  await vi.advanceTimersByTimeAsync(70_000);
  expect([requests.length, notified.mock.calls.length]).toEqual([3, 1]);

  lifecycle.set('paused');
  answers[path] = () => Response.json(values({ word: 'new' })(), { headers: { ETag: '"8"' } });
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect([config.remoteConfigString('word'), requests.length]).toEqual(['old', 3]);
  lifecycle.set('resumed');
  await vi.advanceTimersByTimeAsync(0);
  expect(config.remoteConfigString('word')).toBe('new');
  expect(notified).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(610_000);
  expect(requests[4]?.headers.get('If-None-Match')).toBe('"8"');
});

test.each([
  ['is offline', offline],
  ['fails', () => new Response('', { status: 503 })],
  ['talks nonsense', () => ({ configs: { word: { value: 'new' } }, ttl: 'soon' })],
  ['is a stranger’s page', () => new Response('<html>', { headers: { 'Content-Type': 'text/html' } })],
])('when the service %s, the values of the last start hold, and it is left alone for 30 seconds', async (_, answer) => {
  // One number is larger than a JavaScript number can be.
  const item = '{"id":12345678901234567890}';
  const first = `{"configs":{"word":{"value":"old"},"item":{"value":${item}}},"etag":"\\"1\\""}`;
  const { preferences } = await start(() => new Response(first));
  await vi.advanceTimersByTimeAsync(600_001);
  const { config, requests, ready } = await start(answer, preferences);
  await ready;
  expect(requests[0]?.headers.get('If-None-Match')).toBe('"1"');
  expect([config.remoteConfigString('word'), config.remoteConfigString('item')]).toEqual(['old', item]);
  await vi.advanceTimersByTimeAsync(29_999);
  expect(requests).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(requests).toHaveLength(2);
});

test('a service that never answers holds the start for three seconds, and its late values still count', async () => {
  let answer: (value: unknown) => void = () => undefined;
  const { config, ready } = await start(() => new Promise((resolve) => (answer = resolve)));
  const started = vi.fn();
  void ready.then(started);
  await vi.advanceTimersByTimeAsync(2999);
  expect(started).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(started).toHaveBeenCalled();
  answer(values({ word: 'late' })());
  await config.awaitInitialRemoteConfig();
  expect(config.remoteConfigString('word')).toBe('late');
});

test('a damaged copy and a full disk don’t keep fresh values away', async () => {
  const preferences = new MemoryPreferences({ config_cache: '{"configs":[]}' });
  preferences.refusing = true;
  const { config } = await start(values({ word: 'new' }), preferences);
  expect(config.remoteConfigString('word')).toBe('new');
});

test('without configuration users can read and learn, but find neither statistics nor support', async () => {
  const { config, answers } = await start(noAnswer);
  expect(readAppFeatureFlags(config)).toEqual({
    enabled: true,
    readOnly: false,
    reader: true,
    learning: true,
    practice: true,
    statistics: false,
    supportEntry: false,
    maintenanceMessage: '服务正在维护，请稍后再试',
    maintenanceMessageIsDefault: true,
  });
  answers[path] = values({
    'fennostrada.application.enabled': 0,
    'fennostrada.practice.enabled': 'no',
    'fennostrada.statistics.enabled': true,
    'fennostrada.application.message': ' Back at noon ',
  });
  await vi.advanceTimersByTimeAsync(60_000);
  await config.refreshRemoteConfig();
  expect(readAppFeatureFlags(config)).toMatchObject({
    enabled: false,
    practice: true,
    statistics: true,
    maintenanceMessage: 'Back at noon',
    maintenanceMessageIsDefault: false,
  });
});
