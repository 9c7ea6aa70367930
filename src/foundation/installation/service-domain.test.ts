/*
 * Runs the installation and binding stores on an in-memory platform to check which binding
 * survives restarts, interrupted writes, region moves and damaged copies. A typical scenario
 * builds one device, starts the app on it, changes what is stored and starts again. The stores are
 * new at each start while preferences, secure store and files stay, so a later start knows only
 * what was really written. The outcomes depend on the order of writes within a commit and on which
 * errors make the installation renew itself. The last tests need no device and hand JSON straight
 * to the parser.
 */
import { describe, expect, test, vi } from 'vitest';
import { memoryPlatform, type MemoryPlatformOptions } from '../../platform/memory-platform';
import type { ServiceRegion } from '../region';
import { consentRecordToJson, parseBinding, type AcceptedPolicy } from './binding-record';
import { InstallationStore } from './installation';
import { ServiceDomainStore } from './service-domain';

const bindingKey = 'fennostrada_service_domain_v1';
const wordbookKey = 'fennostrada_wordbook_v1';
const stateFile = 'security/installation-v1.json';
const agreed = { policyVersion: 15, acceptedAt: '2026-12-02T08:00:00.000Z' };

async function device(options: MemoryPlatformOptions = {}) {
  const platform = memoryPlatform(options);
  const preferences = await platform.loadPreferences();
  // Shared by all starts of one device and looked up at call time, so a test can accept a policy
  // after the app has started.
  const accepted: Partial<Record<ServiceRegion, AcceptedPolicy>> = {};
  /** The app starts over on what the device has kept. */
  const start = async () => {
    const installation = new InstallationStore({ ...platform, preferences });
    const domain = new ServiceDomainStore({
      installation,
      preferences,
      acceptedConsentForRegion: (region) => accepted[region] ?? null,
      leaveRegion: async () => undefined,
    });
    // Loading the binding secures the installation first, so the returned installation can be used
    // for credentials at once.
    return { installation, domain, binding: await domain.ensureInstallationDomain() };
  };
  /** Lets so many more writes reach the device, then none, as when its battery dies. */
  const dieAfter = (writes: number) => {
    let left = writes;
    const check = () => {
      // The count is tested before it drops: with 2, two writes pass and the third throws.
      if (left-- <= 0) throw new Error('No power');
    };
    const { files, secureStore } = platform;
    // A renaming isn't counted, so saving the state file costs one write. When that write throws,
    // the renaming after it is never reached and the previous state file stays in place.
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
  // The order of members matters, as the copies are compared as text. Without a consent, the
  // version is written as 0 and the time as null.
  const json = `{"schema":2,"installationId":"${installation.installationId}","domain":"CN","policyVersion":0,"acceptedAt":null,"revision":0,"originDomain":"CN","consents":{}}`;
  expect(preferences.get(bindingKey)).toBe(json);
  expect(await installation.readInstallationCredential(bindingKey)).toBe(json);
  expect(installation.readSecurityCheckpoint('serviceDomain')).toEqual({ record: json, complete: true });
  expect(domain.boundRegionCode()).toBe('CN');
  expect((await start()).binding).toEqual(binding);
});

// A commit makes four writes: the checkpoint as incomplete, the credential, the preference, and
// the checkpoint as complete. After 1, the checkpoint already names revision 1 while both copies
// still hold revision 0; they are accepted because they equal its previous record, and the next
// start commits revision 1 again.
test.each([0, 1, 2, 3, 4])('a change that stops after %i writes is undone or finished by the next start', async (writes) => {
  const { start, accepted, preferences, dieAfter } = await device();
  const { domain, binding } = await start();
  accepted.CN = agreed;
  const recover = dieAfter(writes);
  // Both outcomes become a value, so a rejected change doesn't end the test before the device gets
  // its power back.
  const outcome = await domain.refreshBindingPolicy().then(
    () => 'done',
    () => 'stopped',
  );
  recover();
  expect(outcome).toBe(writes < 4 ? 'stopped' : 'done');

  const next = await start();
  // With 0 writes the announcement itself was lost, so the old binding stands. From the first
  // write on, the change is finished instead of undone.
  expect(next.binding).toEqual(writes === 0 ? binding : { ...binding, accepted: agreed, revision: 1 });
  expect(next.domain.boundRegionCode()).toBe('CN');
  expect(preferences.get(bindingKey)).toBe(consentRecordToJson(next.binding));
});

test('a move to another region keeps the old consent and sets session and words aside', async () => {
  const { start, accepted, preferences } = await device();
  const { installation, domain } = await start();
  accepted.CN = agreed;
  // Raises the revision from 0 to 1 and records the consent that the move must later carry into
  // the history.
  await domain.refreshBindingPolicy();
  await preferences.set(wordbookKey, 'words');
  await installation.writeInstallationCredential('fennostrada_token', 'token');
  await domain.rebindRegion('GLOBAL');

  const { binding } = await start();
  expect(binding).toMatchObject({ region: 'GLOBAL', accepted: null, revision: 2, origin: 'CN', consents: { CN: agreed } });
  expect(preferences.get(wordbookKey)).toBeUndefined();
  // The words are put aside before the move raises the revision, so the key ends in 1 although the
  // binding ends up at 2.
  expect(preferences.get(`fennostrada_unclaimed_wordbook_v1:CN:${installation.installationId}:1`)).toBe('words');
  expect(await installation.readInstallationCredential('fennostrada_token')).toBeNull();
});

test('words of earlier installations are set aside, all of them, and never stop the start', async () => {
  // The place for unclaimed words is taken by a different value, so 'second' goes to a key that
  // also carries the installation's id, and 'first' isn't overwritten.
  const { start, preferences } = await device({
    preferences: { [wordbookKey]: 'second', fennostrada_unclaimed_cn_wordbook_v1: 'first' },
  });
  await start();
  const values = [...preferences.values.values()];
  expect(preferences.get(wordbookKey)).toBeUndefined();
  expect(values).toEqual(expect.arrayContaining(['first', 'second']));
  await preferences.set(wordbookKey, 'words of this installation');
  await start();
  // The first start noted this installation's id as isolated, so later starts leave the wordbook
  // alone.
  expect(preferences.get(wordbookKey)).toBe('words of this installation');
});

describe('a binding that doesn’t belong here', () => {
  type Device = Awaited<ReturnType<typeof device>>;
  type Started = Awaited<ReturnType<Device['start']>>;

  test.each<[string, (device: Device, started: Started) => Promise<unknown> | void]>([
    [
      'of another region',
      ({ preferences }, { binding }) => preferences.set(bindingKey, consentRecordToJson({ ...binding, region: 'GLOBAL' })),
    ],
    [
      'of another installation',
      ({ preferences }, { binding }) => preferences.set(bindingKey, consentRecordToJson({ ...binding, installationId: 'x' })),
    ],
    ['cut short', ({ preferences }) => preferences.set(bindingKey, '{"schema":2')],
    [
      'alone',
      ({ secureStore, files }) => {
        // Both the sealed copy and the checkpoint have to go. Either of them beside the preference
        // would be proof enough, and the binding would be repaired instead of refused.
        secureStore.values.delete(bindingKey);
        // The rest of the state stays, including its ready mark, so the cleanup can only come from
        // the refused binding.
        const { serviceDomain, ...state } = JSON.parse(files.contents.get(stateFile) ?? '') as { serviceDomain: unknown };
        files.contents.set(stateFile, JSON.stringify(state));
      },
    ],
  ])('(%s) is given up with the session and the consents beside it, and the app starts over', async (_, damage) => {
    const here = await device();
    const before = await here.start();
    await before.installation.writeInstallationCredential('fennostrada_token', 'token');
    await here.preferences.set('fennostrada_privacy_agreed', true);
    await here.preferences.set(wordbookKey, 'words');
    await damage(here, before);

    const { installation, domain, binding } = await here.start();
    expect(binding).toMatchObject({ region: 'CN', accepted: null, revision: 0 });
    expect(domain.boundRegionCode()).toBe('CN');
    expect(await installation.readInstallationCredential('fennostrada_token')).toBeNull();
    expect(here.preferences.get('fennostrada_privacy_agreed')).toBeUndefined();
    // Renewal changes the installation's id, so the isolation runs again and moves the words to
    // the unclaimed place; they aren't deleted with the session and consents.
    expect(here.preferences.get(wordbookKey)).toBeUndefined();
    expect([...here.preferences.values.values()]).toContain('words');
    expect((await here.start()).binding).toEqual(binding);
  });
});

test('a binding whose sealed copy can’t be read any more is sealed again, and the session goes on', async () => {
  const { start, secureStore } = await device();
  const { binding, installation } = await start();
  await installation.writeInstallationCredential('fennostrada_token', 'token');
  // An unreadable credential counts as missing. The checkpoint and the preference still agree, so
  // the binding is committed again at the same revision, without the renewal that would delete the
  // token.
  secureStore.values.set(bindingKey, 'nonsense');
  const next = await start();
  expect(next.binding).toEqual(binding);
  expect(await next.installation.readInstallationCredential(bindingKey)).toBe(consentRecordToJson(binding));
  expect(await next.installation.readInstallationCredential('fennostrada_token')).toBe('token');
});

test('nothing is lost when a device refuses its storage for a while', async () => {
  const { start, secureStore } = await device();
  const { installation } = await start();
  await installation.writeInstallationCredential('fennostrada_token', 'token');
  secureStore.failure = new Error('locked');
  // The failure comes from saving the binding again, not from comparing its copies, so it reaches
  // the caller and doesn't trigger a renewal. The checkpoint is left incomplete with the same
  // record, which the next start completes.
  await expect(start()).rejects.toThrow('could not be saved');
  secureStore.failure = undefined;
  expect(await (await start()).installation.readInstallationCredential('fennostrada_token')).toBe('token');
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
  // 16:00 at +08:00 is 08:00 in UTC, the form in which the parser returns times.
  const accepted = { policyVersion: 3, acceptedAt: '2026-12-02T08:00:00.000Z' };
  // Without a revision and an origin, the record counts as revision 0 and its own region as the
  // origin: GLOBAL here, not CN.
  expect(parseBinding(JSON.stringify({ ...older, schema: 1 }), 'id')).toMatchObject({ accepted, revision: 0, origin: 'GLOBAL' });
  expect(parseBinding(JSON.stringify(stored), 'id')).toMatchObject({ accepted, revision, origin: originDomain });
});

// Each row spoils one member of a valid record. A policy version and its time belong together:
// version 3 without a time is refused, and so is version 0 with one.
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
