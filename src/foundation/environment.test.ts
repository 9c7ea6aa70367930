import { expect, test } from 'vitest';
import { memoryPlatform } from '../platform/memory-platform';
import { defaultBuildSettings, type BuildSettings } from './build-settings';
import { devApiOrigin, loadServiceEnvironment } from './environment';
import { isLoopbackHost, isPublicDnsHost } from './urls';

function environment(settings: Partial<BuildSettings>, operatingSystem = 'Web') {
  const { device } = memoryPlatform({ operatingSystem, device: { physical: true } });
  return loadServiceEnvironment({ ...defaultBuildSettings, ...settings }, device);
}

test.each([
  [' STAGING ', false],
  ['dev', false],
  ['prod', true],
  ['qa', true],
  ['', true],
])('the environment %j is production: %s', async (name, production) => {
  expect((await environment({ environment: name })).isProduction).toBe(production);
});

test.each([
  ['Web', '', false, 'http://localhost:8096'],
  ['Android', '192.168.1.7', true, 'http://10.0.2.2:8096'],
  ['Android', '192.168.1.7', false, 'http://192.168.1.7:8096'],
  ['Android', '', false, 'http://10.0.2.2:8096'],
  ['iOS', '192.168.1.7', true, 'http://localhost:8096'],
  ['iOS', '192.168.1.7', false, 'http://192.168.1.7:8096'],
  ['ohos', '192.168.1.7', true, 'http://192.168.1.7:8096'],
])('%s with the host %j (emulator: %s) reaches the development service at %s', (operatingSystem, host, emulator, origin) => {
  expect(devApiOrigin(8096, { operatingSystem, host, emulator })).toBe(origin);
});

test.each([
  ['http://127.0.0.1:9000/v2', 'http://192.168.1.7:9000/v2'],
  ['http://[::1]:9000/', 'http://192.168.1.7:9000'],
  ['https://localhost:9000', 'https://localhost:9000'],
  ['http://localhost.example.org', 'http://localhost.example.org'],
])('a phone reaches the developer’s %s at %s', async (apiBaseUrl, reached) => {
  const built = await environment({ environment: 'dev', apiBaseUrl, devHost: ' 192.168.1.7 ' }, 'Android');
  expect(built.resolveApiBaseUrl('CN')).toBe(reached);
});

test('production serves both regions at their own origins and takes no other', async () => {
  const production = await environment({ apiBaseUrl: '  ' });
  const origins = (['CN', 'GLOBAL'] as const).map((region) => production.resolveApiBaseUrl(region));
  expect(new Set(origins).size).toBe(2);
  for (const region of ['CN', 'GLOBAL'] as const) production.validateProductionConfiguration(region);
  const overridden = await environment({ apiBaseUrl: 'https://elsewhere.com' });
  expect(() => overridden.validateProductionConfiguration('CN')).toThrow('Production API origins are installation-bound');
});

test('a production build with development settings names each of them', async () => {
  const settings = { appleAuthMode: 'mock', wechatUniversalLink: 'https://elsewhere.com/wechat/' };
  const production = await environment(settings);
  expect(() => production.validateProductionConfiguration('CN')).toThrow(
    /^客户端正式环境配置无效：\n- FENNOSTRADA_APPLE_AUTH_MODE 正式环境必须为 live\n- FENNOSTRADA_WECHAT_UNIVERSAL_LINK /,
  );
  expect(() => production.validateProductionConfiguration('GLOBAL')).not.toThrow('WECHAT');
  const development = await environment({ ...settings, environment: 'dev' });
  development.validateProductionConfiguration('CN');
  expect(() => development.validateProductionConfiguration('GLOBAL')).toThrow('GLOBAL development service is not configured');
});

test.each([
  ['a.b', true],
  ['api.fennostrada.cn.', true],
  ['localhost', false],
  ['printer.local.', false],
  ['shop.example.com', false],
  ['192.168.1.7', false],
  ['0x7f.1', false],
  ['[::1]', false],
  ['-a.com', false],
])('%s is a public name: %s', (host, expected) => {
  expect(isPublicDnsHost(host)).toBe(expected);
});

test('names and addresses of this machine are recognised', () => {
  expect(['LOCALHOST', 'app.localhost', '127.1.2.3', '[::1]'].every(isLoopbackHost)).toBe(true);
  expect(['localhost.com', '10.0.0.1'].some(isLoopbackHost)).toBe(false);
});
