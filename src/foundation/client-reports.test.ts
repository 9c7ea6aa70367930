import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FormatError } from '../base/errors';
import { memoryPlatform } from '../platform/memory-platform';
import { ApiRequestError } from './api';
import { AuthenticatedApiClient } from './api-client';
import { recordAppOpen } from './app-open';
import { defaultBuildSettings } from './build-settings';
import { ClientInfoHeaderProvider } from './client-info';
import { createClientLogTransport } from './client-log-transport';
import { loadServiceEnvironment } from './environment';
import { loadDistributionContext } from './installation/distribution';
import { RemoteConfigStore } from './remote-config';
import { scriptedService } from './scripted-service';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-02T08:00:00Z') });
  vi.spyOn(console, 'debug').mockImplementation(() => undefined);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function start(settings: Readonly<Record<string, unknown>>, operatingSystem = 'Android', environmentName = 'production') {
  const platform = memoryPlatform({ operatingSystem });
  const preferences = await platform.loadPreferences();
  const consent = { accepted: true };
  const clientInfo = new ClientInfoHeaderProvider({
    preferences,
    device: platform.device,
    distribution: await loadDistributionContext(platform.host, defaultBuildSettings),
    hasAcceptedCurrentPolicy: () => consent.accepted,
  });
  const configs = Object.fromEntries(Object.entries(settings).map(([key, value]) => [`app.logs.${key}`, { value }]));
  const service = scriptedService({
    'GET /api/config/client': () => ({ configs }),
    'POST /api/v1/logging/events': () => null,
    'POST /api/biz-events/app-open': () => new Response(null, { status: 500 }),
  });
  const api = new AuthenticatedApiClient({
    baseUrl: 'https://api.fennostrada.cn',
    fetch: service.fetch,
    session: { authorize: (send) => send('token', new AbortController().signal) },
    headerSteps: [],
    showMessage: () => undefined,
  });
  const config = new RemoteConfigStore(api, preferences, 'config');
  await config.refreshRemoteConfig();
  const environment = await loadServiceEnvironment({ ...defaultBuildSettings, environment: environmentName }, platform.device);
  const transport = createClientLogTransport({
    ...platform,
    region: 'CN',
    environment,
    config,
    clientInfo,
    fetch: service.fetch,
  });
  /** Which kinds of failure the service has heard of. */
  const heard = async () => {
    await vi.advanceTimersByTimeAsync(3000);
    return service.requests
      .filter(({ path }) => path === '/api/v1/logging/events')
      .flatMap(({ body }) => (body as { events: { fields: { error_kind: string } }[] }).events)
      .map(({ fields }) => fields.error_kind);
  };
  return { ...service, api, clientInfo, consent, transport, heard };
}

test('the service hears of which kind a failure was, on which platform, and nothing else', async () => {
  const { transport, heard, requests } = await start({ 'client.enabled': true });
  const secret = 'no account for mila@example.com';
  transport?.reportClientFailure('auth', new ApiRequestError('badResponse', { message: secret }));
  transport?.reportClientFailure('auth', new ApiRequestError('receiveTimeout'));
  transport?.reportClientFailure('auth', new ApiRequestError('connectionError'));
  transport?.reportClientFailure('app_bootstrap', new FormatError(secret));
  transport?.reportClientFailure('app_bootstrap', secret);
  expect(await heard()).toEqual(['http_response', 'timeout', 'network', 'invalid_response', 'operation']);
  const report = requests.at(-1);
  expect(report?.headers.get('Authorization')).toBeNull();
  expect(report?.headers.get('X-Device-Id')).toBeTruthy();
  expect(report?.body).toMatchObject({
    schemaVersion: 1,
    context: { platform: 'android', appVersion: '1.0.0', buildNumber: '1', buildMode: 'release', appEnv: 'production' },
    events: expect.arrayContaining([
      {
        ts: '2026-12-02T08:00:00.000Z',
        scene: 'auth',
        action: 'failed',
        level: 'error',
        fields: { error_kind: 'http_response' },
      },
    ]) as unknown,
  });
});

test.each([
  [{}, 0],
  [{ 'sls.enabled': true }, 1],
  [{ 'sls.enabled': true, 'client.enabled': false }, 0],
  [{ 'client.enabled': true, 'client.level': 'off' }, 0],
  [{ 'client.enabled': true, 'client.level': 'unheard-of', 'client.sample_rate': 2 }, 1],
  [{ 'client.enabled': true, 'client.sample_rate': -1 }, 0],
  [{ 'client.enabled': true, 'client.scenes': 'auth, App_Bootstrap' }, 1],
  [{ 'client.enabled': true, 'client.scenes': '["app_bootstrap"]' }, 0],
])('with the settings %j, %i sign-in failures are reported', async (settings, count) => {
  const { transport, heard } = await start(settings);
  transport?.reportClientFailure('auth', new Error());
  expect(await heard()).toHaveLength(count);
});

test('a guardian who withdraws the consent is not reported about any more', async () => {
  const { transport, heard, consent, requests, api, clientInfo } = await start({ 'client.enabled': true });
  transport?.reportClientFailure('auth', new Error());
  consent.accepted = false;
  expect(await heard()).toEqual([]);
  consent.accepted = true;
  transport?.reportClientFailure('auth', new Error());
  expect(await heard()).toEqual([]);

  await recordAppOpen(api, clientInfo);
  expect(requests.at(-1)).toMatchObject({ path: '/api/biz-events/app-open', body: undefined });
  consent.accepted = false;
  const before = requests.length;
  await recordAppOpen(api, clientInfo);
  expect(requests).toHaveLength(before);
});

test.each([
  ['Web', 'production'],
  ['Android', 'development'],
])('nothing is reported from %s in %s', async (operatingSystem, environment) => {
  expect((await start({}, operatingSystem, environment)).transport).toBeNull();
});
