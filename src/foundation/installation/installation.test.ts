/*
 * Checks how an installation is set up, restarted, migrated and replaced, and what becomes of the
 * credentials and preferences found on the device. `device` builds one in-memory platform, and
 * each call of its `start` makes a new store over the same files, preferences and secure store,
 * which plays the part of a restart. A store has to finish `ensureInstallationSecurity` before its
 * id or credentials are used.
 */
import { describe, expect, test } from 'vitest';
import { memoryPlatform, type MemoryPlatformOptions } from '../../platform/memory-platform';
import { InstallationStore } from './installation';

const stateFile = 'security/installation-v1.json';

async function device(options: MemoryPlatformOptions = {}) {
  const platform = memoryPlatform(options);
  const preferences = await platform.loadPreferences();
  const start = () => new InstallationStore({ ...platform, preferences });
  return { ...platform, preferences, start };
}

test('what an installation seals, it reads again after a restart, and no other installation can read it', async () => {
  const { start, secureStore } = await device();
  const installation = start();
  await installation.ensureInstallationSecurity();
  await installation.writeInstallationCredential('fennostrada_token', 'späte Antwort');

  const restarted = start();
  await restarted.ensureInstallationSecurity();
  // 22 characters and two of padding are the base64 form of 16 bytes.
  expect(restarted.installationId).toMatch(/^[\w-]{22}==$/);
  expect(await restarted.readInstallationCredential('fennostrada_token')).toBe('späte Antwort');
  // A name that was never written reads as null; only a value that can't be opened is an error.
  expect(await restarted.readInstallationCredential('fennostrada_refresh_token')).toBeNull();

  const sealed = secureStore.values.get('fennostrada_token') ?? '';
  expect(sealed).toMatch(/^fennostrada-install:v1:[\w+/]+=*$/);
  // The sealed text itself is intact, but it was bound to the name `fennostrada_token`, so it must
  // not open under another.
  secureStore.values.set('fennostrada_refresh_token', sealed);
  await expect(restarted.readInstallationCredential('fennostrada_refresh_token')).rejects.toThrow('could not be read');
  const other = await device({ secure: { other: sealed } });
  const elsewhere = other.start();
  await elsewhere.ensureInstallationSecurity();
  // The text is put in place after the start, because a new installation removes whatever it finds
  // under this name.
  other.secureStore.values.set('fennostrada_token', sealed);
  await expect(elsewhere.readInstallationCredential('fennostrada_token')).rejects.toThrow('could not be read');
});

describe('a new installation', () => {
  const leftOver = {
    fennostrada_privacy_agreed: true,
    fennostrada_privacy_consent_policy_version: 14,
    fennostrada_global_privacy_agreed: true,
    fennostrada_last_login_method: 'sms',
    fennostrada_app_language: 'zh',
  };

  // Without the mark, the agreement and its policy version survive along with the language. With
  // the mark, an installation was here before, and only the language is kept. The global agreement
  // and the last login method go in both cases.
  test.each([
    [{}, ['fennostrada_app_language', 'fennostrada_privacy_agreed', 'fennostrada_privacy_consent_policy_version']],
    [{ fennostrada_install_security_v1: true }, ['fennostrada_app_language']],
  ])('keeps of an older one (marked: %j) only %j', async (mark, kept) => {
    const { start, preferences, secureStore } = await device({
      preferences: { ...leftOver, ...mark },
      secure: { fennostrada_token: 'old token', fennostrada_service_domain_v1: 'old binding', 'drafts:1': 'hello' },
    });
    const installation = start();
    await installation.ensureInstallationSecurity();
    expect(await installation.readInstallationCredential('fennostrada_token')).toBeNull();
    // Only the installation's own names are removed from the secure store; the draft stays.
    expect([...secureStore.values.keys()]).toEqual(['drafts:1']);
    // The mark is there afterwards in both cases, also where it was missing before.
    expect(preferences.keys().toSorted()).toEqual([...kept, 'fennostrada_install_security_v1'].toSorted());
  });

  test('finishes on the next try what a refusing device interrupted', async () => {
    const { start, preferences } = await device({ preferences: leftOver });
    const installation = start();
    // The first try fails while saving to the preferences, and the same store object then has to
    // complete the work on its second call.
    preferences.refusing = true;
    await expect(installation.ensureInstallationSecurity()).rejects.toThrow('checkpoint could not be saved');
    expect(() => installation.installationId).toThrow('Installation security is not ready');
    preferences.refusing = false;
    await installation.ensureInstallationSecurity();
    // The left-over is gone, so the second try did the clearing too and didn't just save the mark.
    expect(preferences.get('fennostrada_last_login_method')).toBeUndefined();
  });
});

test('an app that kept its session unsealed keeps it when it is told to migrate', async () => {
  const { start, preferences, secureStore, files } = await device();
  await start().ensureInstallationSecurity();
  const state = JSON.parse(files.contents.get(stateFile) ?? '') as object;
  // A real state file is changed rather than written by hand, so that its id and key stay valid
  // while `ready` and `migrate` ask for the migration.
  files.contents.set(stateFile, JSON.stringify({ ...state, ready: false, migrate: true }));
  // One unsealed token lies in the secure store and the other in the preferences, so both places
  // have to be searched.
  secureStore.values.set('fennostrada_token', 'access');
  await preferences.set('fennostrada_refresh_token', 'refresh');

  const installation = start();
  await installation.ensureInstallationSecurity();
  expect(await installation.readInstallationCredential('fennostrada_token')).toBe('access');
  expect(await installation.readInstallationCredential('fennostrada_refresh_token')).toBe('refresh');
  // After the move no readable copy may remain in the preferences.
  expect(preferences.get('fennostrada_refresh_token')).toBeUndefined();
});

// The three cases fail at different depths: text that doesn't parse, JSON of the wrong shape, and
// a state of the right shape that calls itself ready but whose values are not accepted.
test.each([['not JSON'], ['[]'], ['{"schema":1,"id":"x","key":"AAAA","ready":true,"migrate":false}']])(
  'an installation whose state has become %s begins anew, without the session and the consents of before',
  async (damaged) => {
    const { start, preferences, secureStore, files } = await device();
    // This start creates the state file that is damaged next.
    await start().ensureInstallationSecurity();
    files.contents.set(stateFile, damaged);
    secureStore.values.set('fennostrada_token', 'old token');
    // A preference may have come back from a backup that is older than the mark of an installation.
    preferences.values.clear();
    // On a device without the mark this agreement would survive, as in the first case of `a new
    // installation`. Here it must go, and the damaged state file is what makes the difference.
    await preferences.set('fennostrada_privacy_agreed', true);

    const installation = start();
    await installation.ensureInstallationSecurity();
    expect(await installation.readInstallationCredential('fennostrada_token')).toBeNull();
    expect(preferences.get('fennostrada_privacy_agreed')).toBeUndefined();
    const restarted = start();
    await restarted.ensureInstallationSecurity();
    // The same id after another start shows that the new state was saved and the damaged one
    // replaced, not that each start begins anew.
    expect(restarted.installationId).toBe(installation.installationId);
  },
);

test('without a directory of its own an installation is not secure', async () => {
  const host = { 'com.quenmarsh.shared/installation_security': { getSecurityDirectory: () => '' } };
  // Only the promise of `ensureInstallationSecurity` is expected to reject; an error thrown while
  // the store is being built would fail the test.
  await expect((await device({ host })).start().ensureInstallationSecurity()).rejects.toThrow('directory is unavailable');
});
