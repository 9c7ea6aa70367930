import { beforeEach, expect, test, vi } from 'vitest';
import { memoryPlatform, type MemoryPlatformOptions } from '../platform/memory-platform';
import { defaultBuildSettings } from './build-settings';
import { ClientInfoHeaderProvider, type ClientInfo } from './client-info';
import { loadDistributionContext } from './installation/distribution';

beforeEach(() => void vi.spyOn(console, 'debug').mockImplementation(() => undefined));

async function start(options: MemoryPlatformOptions, accepted = true) {
  const platform = memoryPlatform(options);
  const preferences = await platform.loadPreferences();
  const distribution = await loadDistributionContext(platform.host, defaultBuildSettings);
  const provider = new ClientInfoHeaderProvider({
    preferences,
    device: platform.device,
    distribution,
    hasAcceptedCurrentPolicy: () => accepted,
  });
  const headers = await provider.buildClientInfoHeaders();
  const info = JSON.parse(Buffer.from(headers['X-Client-Info'] ?? 'e30=', 'base64').toString('utf8')) as Partial<ClientInfo>;
  return { headers, info, preferences };
}

test('without consent the service hears nothing of the device', async () => {
  const { headers, preferences } = await start({}, false);
  expect(headers).toEqual({});
  expect(preferences.keys()).toEqual([]);
});

test('the service hears which device and version asks, and of first launches and updates once', async () => {
  const first = await start({
    locales: ['zh-CN', 'en'],
    device: { model: ' Täfelchen ' },
    app: { version: '1.0.0', build: '7' },
  });
  expect(first.info).toEqual({
    did: first.headers['X-Device-Id'],
    p: 'Web',
    dg: 'ANDROID_OFFICIAL_APK',
    pc: 'official',
    av: '1.0.0',
    bn: '7',
    dm: 'Täfelchen',
    l: 'zh-CN',
    tz: 'Asia/Shanghai',
    fl: 1,
  });
  const kept = Object.fromEntries(first.preferences.values);
  const second = await start({ preferences: kept, app: { version: '1.0.0', build: '7' } });
  const updated = await start({ preferences: kept, app: { version: '1.1.0', build: '8' } });
  expect(second.info).toMatchObject({ did: first.info.did, av: '1.0.0' });
  expect(second.info).not.toHaveProperty('fl');
  expect(second.info).not.toHaveProperty('lv');
  expect(updated.info).toMatchObject({ av: '1.1.0', lv: '1.0.0' });
});

test.each([
  [{ remote_config_device_id: ' an-older.id:1 ' }, 'an-older.id:1'],
  [{ client_device_id: '0123456789abcdef' }, /^[0-9a-f-]{36}$/],
  [{ client_device_id: 'two words' }, /^[0-9a-f-]{36}$/],
])('a device with %j is known as %s', async (preferences, id) => {
  const { headers, preferences: kept } = await start({ preferences });
  expect(headers['X-Device-Id']).toMatch(id);
  expect(kept.get('client_device_id')).toBe(headers['X-Device-Id']);
});

test('an uncertain channel is marked as such', async () => {
  const host = { 'com.quenmarsh.fennostrada/distribution': { getPackageChannel: () => 'Official' } };
  expect((await start({ host })).info).toMatchObject({ dg: 'UNKNOWN', pc: 'unknown', pcm: 1, pcr: 'Official' });
});
