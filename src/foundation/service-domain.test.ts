import { expect, test, vi } from 'vitest';
import { memoryPlatform, type MemoryPlatformOptions } from '../platform/memory-platform';
import { consentRecordToJson, parseBinding, type AcceptedPolicy } from './binding-record';
import { InstallationStore } from './installation';
import type { ServiceRegion } from './region';
import { ServiceDomainStore } from './service-domain';

const bindingKey = 'fennostrada_service_domain_v1';
const wordbookKey = 'fennostrada_wordbook_v1';
const agreed = { policyVersion: 15, acceptedAt: '2026-12-02T08:00:00.000Z' };

async function device(options: MemoryPlatformOptions = {}) {
  const platform = memoryPlatform(options);
  const preferences = await platform.loadPreferences();
  const accepted: Partial<Record<ServiceRegion, AcceptedPolicy>> = {};
  /** The app starts anew on what the device has kept. */
  const start = async () => {
    const installation = new InstallationStore({ ...platform, preferences });
    const domain = new ServiceDomainStore({
      installation,
      preferences,
      acceptedConsentForRegion: (region) => accepted[region] ?? null,
    });
    return { installation, domain, binding: await domain.ensureInstallationDomain() };
  };
  /** Lets so many more writes reach the device, then none, as when its battery dies. */
  const dieAfter = (writes: number) => {
    let left = writes;
    const check = () => {
      if (left-- <= 0) throw new Error('No power');
    };
    const { files, secureStore } = platform;
    const spies = [
      vi.spyOn(files, 'write').mockImplementation(async (path, content) => (check(), void files.contents.set(path, content))),
      vi.spyOn(secureStore, 'write').mockImplementation(async (key, value) => (check(), void secureStore.values.set(key, value))),
      vi.spyOn(preferences, 'set').mockImplementation(async (key, value) => (check(), preferences.values.set(key, value), true)),
    ];
    return () => spies.forEach((spy) => spy.mockRestore());
  };
  return { ...platform, preferences, accepted, start, dieAfter };
}

test('the first start binds to CN in all three places, and the next ones find it there', async () => {
  const { start, preferences } = await device();
  const { installation, domain, binding } = await start();
  const json = `{"schema":2,"installationId":"${installation.installationId}","domain":"CN","policyVersion":0,"acceptedAt":null,"revision":0,"originDomain":"CN","consents":{}}`;
  expect(preferences.get(bindingKey)).toBe(json);
  expect(await installation.readInstallationCredential(bindingKey)).toBe(json);
  expect(installation.readSecurityCheckpoint('serviceDomain')).toEqual({ record: json, complete: true });
  expect(domain.boundRegionCode()).toBe('CN');
  expect((await start()).binding).toEqual(binding);
});

test.each([0, 1, 2, 3, 4])('a change that stops after %i writes is undone or finished by the next start', async (writes) => {
  const { start, accepted, preferences, dieAfter } = await device();
  const { domain, binding } = await start();
  accepted.CN = agreed;
  const recover = dieAfter(writes);
  const outcome = await domain.refreshBindingPolicy().then(
    () => 'done',
    () => 'stopped',
  );
  recover();
  expect(outcome).toBe(writes < 4 ? 'stopped' : 'done');

  const next = await start();
  expect(next.binding).toEqual(writes === 0 ? binding : { ...binding, accepted: agreed, revision: 1 });
  expect(next.domain.boundRegionCode()).toBe('CN');
  expect(preferences.get(bindingKey)).toBe(consentRecordToJson(next.binding));
});

test('a move to another region keeps the old consent and sets session and words aside', async () => {
  const { start, accepted, preferences } = await device();
  const { installation, domain } = await start();
  accepted.CN = agreed;
  await domain.refreshBindingPolicy();
  await preferences.set(wordbookKey, 'words');
  await installation.writeInstallationCredential('fennostrada_token', 'token');
  await domain.rebindRegion('GLOBAL');

  const { binding } = await start();
  expect(binding).toMatchObject({ region: 'GLOBAL', accepted: null, revision: 2, origin: 'CN', consents: { CN: agreed } });
  expect(preferences.get(wordbookKey)).toBeUndefined();
  expect(preferences.get(`fennostrada_unclaimed_wordbook_v1:CN:${installation.installationId}:1`)).toBe('words');
  expect(await installation.readInstallationCredential('fennostrada_token')).toBeNull();
});

test('words of earlier installations are set aside, all of them, and never stop the start', async () => {
  const { start, preferences } = await device({
    preferences: { [wordbookKey]: 'second', fennostrada_unclaimed_cn_wordbook_v1: 'first' },
  });
  await start();
  const values = [...preferences.values.values()];
  expect(preferences.get(wordbookKey)).toBeUndefined();
  expect(values).toEqual(expect.arrayContaining(['first', 'second']));
  await preferences.set(wordbookKey, 'words of this installation');
  await start();
  expect(preferences.get(wordbookKey)).toBe('words of this installation');
});

test('a binding that was copied or changed from outside is refused', async () => {
  const { start, preferences, secureStore, files } = await device();
  const { installation, binding } = await start();
  await preferences.set(bindingKey, consentRecordToJson({ ...binding, region: 'GLOBAL' }));
  await expect(start()).rejects.toThrow('Conflicting installation domain bindings');
  secureStore.values.clear();
  const state = JSON.parse(files.contents.get('security/installation-v1.json') ?? '') as object;
  files.contents.set('security/installation-v1.json', JSON.stringify({ ...state, serviceDomain: null }));
  await expect(start()).rejects.toThrow('Domain binding has no installation proof');
  expect(() => parseBinding(consentRecordToJson(binding), `${installation.installationId}x`)).toThrow(
    'Invalid installation domain binding',
  );
});

const stored = {
  schema: 2,
  installationId: 'id',
  domain: 'GLOBAL',
  policyVersion: 3,
  acceptedAt: '2026-12-02T16:00:00+08:00',
  revision: 4,
  originDomain: 'CN',
  consents: { CN: agreed },
};

test('bindings of the first form are read as first records', () => {
  const { revision, originDomain, ...older } = stored;
  const accepted = { policyVersion: 3, acceptedAt: '2026-12-02T08:00:00.000Z' };
  expect(parseBinding(JSON.stringify({ ...older, schema: 1 }), 'id')).toMatchObject({ accepted, revision: 0, origin: 'GLOBAL' });
  expect(parseBinding(JSON.stringify(stored), 'id')).toMatchObject({ accepted, revision, origin: originDomain });
});

test.each([
  [{ schema: 3 }, 'Invalid installation domain binding'],
  [{ policyVersion: -1 }, 'Invalid installation domain binding'],
  [{ acceptedAt: null }, 'Invalid domain consent record'],
  [{ policyVersion: 0 }, 'Invalid domain consent record'],
  [{ revision: null }, 'Invalid domain revision'],
  [{ consents: { CN: { policyVersion: 0, acceptedAt: agreed.acceptedAt } } }, 'Invalid domain consent history'],
  [{ consents: { EU: agreed } }, 'Unsupported service domain'],
  [{ domain: 'cn' }, 'Unsupported service domain'],
])('a binding with %j is refused', (change, message) => {
  expect(() => parseBinding(JSON.stringify({ ...stored, ...change }), 'id')).toThrow(message);
});
