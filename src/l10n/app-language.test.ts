/*
 * Checks which language the app speaks when the stored preference, the phone's own setting for the
 * app and the device's languages disagree. `open` builds a controller on a platform in memory and
 * counts the notices to its subscriber; `phone` plays a host that remembers a language for the
 * app. The tests then load, choose or change something outside, and compare both places of storage
 * with what `resolve` gives. Failures are part of it: a refused store, a busy host and an answer
 * of the wrong shape.
 */
import { expect, test, vi } from 'vitest';
import { HostError, type HostMethod } from '../platform/host-channels';
import { memoryPlatform, type MemoryPlatformOptions } from '../platform/memory-platform';
import { AppLanguageController } from './app-language';

const key = 'fennostrada_app_language';

async function open(options: MemoryPlatformOptions = {}) {
  const device = memoryPlatform(options);
  const preferences = await device.loadPreferences();
  const warn = vi.fn<(message: string, error: unknown) => void>();
  const language = new AppLanguageController({ ...device, warn });
  const notified = vi.fn();
  // Subscribed before anything is loaded, so the notice of the first load counts too. Tests that
  // care about later notices call `mockClear` after loading.
  language.preference.subscribe(notified);
  return { device, preferences, language, notified, warn, stored: () => preferences.get(key) };
}

/** A phone that keeps a language for each app. */
function phone(kept: { preference?: string; systemLanguages?: unknown } = {}, refuse: () => boolean = () => false) {
  const methods: Record<string, HostMethod> = {
    // Worked out anew at each call from the shared `kept`, so a test can change the phone's side
    // between two reads. `phone()` starts as not initialized; once a preference is set, the key
    // exists and the next answer says initialized.
    getAppLanguagePreference: () => ({ available: true, initialized: 'preference' in kept, ...kept }),
    setAppLanguagePreference: (argument) => {
      if (refuse()) return false;
      kept.preference = (argument as { preference: string }).preference;
      return true;
    },
  };
  return { kept, host: { 'com.quenmarsh.shared/app_language': methods } };
}

test.each([
  ['a new installation follows the device', {}, 'system', 'ja'],
  ['an installation older than the setting stays Chinese', { fennostrada_wordbook_v1: '{}' }, 'zh', 'zh'],
  ['a stored choice is kept', { [key]: 'pt_BR' }, 'pt-BR', 'pt-BR'],
  ['a language that is no longer offered follows the device', { [key]: 'fr' }, 'system', 'ja'],
])('%s', async (_, preferences, preference, locale) => {
  // Following the device gives `ja`, because `fr-FR` comes first but French isn't offered. The
  // stored `pt_BR` comes out as `pt-BR`. No row expects the `en` passed to `resolve`, so that
  // value would show up as a wrong result.
  const { language } = await open({ preferences, locales: ['fr-FR', 'ja-JP'] });
  await language.migrateAppLanguage();
  expect([language.preference.get(), language.resolve('en')]).toEqual([preference, locale]);
});

test('a start that the store refuses can be tried again and then stores the first preference', async () => {
  const { preferences, language, stored } = await open();
  preferences.refusing = true;
  await expect(language.migrateAppLanguage()).rejects.toThrow('Could not initialize app language');
  preferences.refusing = false;
  expect(stored()).toBeUndefined();
  await language.migrateAppLanguage();
  expect(stored()).toBe('system');
});

test('callers share one load, and a load after a failed one tries again', async () => {
  let reads = 0;
  const answers: HostMethod[] = [() => Promise.reject(new HostError('busy')), () => ({ available: false })];
  // The first read fails as busy and the second finds no language for the app. The two calls made
  // together share read 1 and both reject; of the two later ones only the first reads, which makes
  // 2 reads and 1 notice.
  const { language, notified } = await open({
    host: { 'com.quenmarsh.shared/app_language': { getAppLanguagePreference: (argument) => answers[reads++]?.(argument) } },
  });
  const both = await Promise.allSettled([language.loadAppLanguageOnce(), language.loadAppLanguageOnce()]);
  expect([both.map(({ status }) => status), reads, notified.mock.calls.length]).toEqual([['rejected', 'rejected'], 1, 0]);
  await language.loadAppLanguageOnce();
  await language.loadAppLanguageOnce();
  expect([reads, notified.mock.calls.length]).toEqual([2, 1]);
});

test('the language that the phone holds for the app wins over the stored one', async () => {
  const { host } = phone({ preference: 'ja' });
  const { language, stored } = await open({ preferences: { [key]: 'en' }, host });
  await language.loadAppLanguageOnce();
  expect([language.preference.get(), stored()]).toEqual(['ja', 'ja']);
});

test('a phone without a language for the app is given the stored one', async () => {
  const { host, kept } = phone();
  const { language } = await open({ preferences: { [key]: 'en' }, host });
  await language.loadAppLanguageOnce();
  expect(kept.preference).toBe('en');
});

test.each([
  [['es'], 'es'],
  [[], 'it'],
  [undefined, 'ja'],
])('the languages that the phone reports are %j, and the app speaks %s', async (systemLanguages, spoken) => {
  const { host } = phone({ systemLanguages });
  const { language } = await open({ locales: ['ja'], host });
  await language.loadAppLanguageOnce();
  // An empty list from the phone leads to the argument `it`, while no list at all leads to the
  // device's own `ja`. The two must not be treated alike.
  expect(language.resolve('it')).toBe(spoken);
});

test('a choice is stored everywhere before screens hear of it, and the same choice again does nothing', async () => {
  const { host, kept } = phone({ preference: 'system' });
  const { language, notified, stored } = await open({ host });
  await language.loadAppLanguageOnce();
  notified.mockClear();
  // The check runs inside the notice, so it sees both places as they are at that moment. A notice
  // sent too early would still find `system` on the phone.
  notified.mockImplementation(() => expect([kept.preference, stored()]).toEqual(['es', 'es']));
  await language.setAppLanguage('es');
  await language.setAppLanguage('es');
  expect([language.resolve('en'), notified.mock.calls.length]).toEqual(['es', 1]);
});

test('a choice that cannot be stored changes nothing, and the next one works', async () => {
  const { host, kept } = phone({ preference: 'en' });
  const { preferences, language, notified, stored } = await open({ preferences: { [key]: 'en' }, host });
  await language.loadAppLanguageOnce();
  notified.mockClear();
  preferences.refusing = true;
  await expect(language.setAppLanguage('es')).rejects.toThrow('Could not persist app language');
  await expect(language.setAppLanguage('de')).rejects.toThrow('Unsupported app language');
  // Only the store refuses here; the phone would accept `es`. That it holds `en` afterwards shows
  // that a failed choice isn't left standing in one of the two places.
  expect([kept.preference, stored(), language.preference.get(), notified.mock.calls.length]).toEqual(['en', 'en', 'en', 0]);
  preferences.refusing = false;
  await language.setAppLanguage('es');
  expect(language.preference.get()).toBe('es');
});

test('what changed on the phone counts when the app comes back', async () => {
  const { host, kept } = phone({ preference: 'en' });
  const { device, language, notified, warn } = await open({ host });
  await language.loadAppLanguageOnce();
  device.lifecycle.set('paused');
  kept.preference = 'it';
  device.lifecycle.set('resumed');
  // Setting the lifecycle gives no promise to wait for, so the test polls until the new reading
  // has arrived.
  await vi.waitFor(() => expect(language.preference.get()).toBe('it'));

  notified.mockClear();
  // A string where a list belongs makes the answer unusable. The refresh still resolves: it warns
  // once, keeps `it` and notifies nobody.
  kept.systemLanguages = 'none of your business';
  await language.refreshAppLanguage();
  expect([language.preference.get(), notified.mock.calls.length, warn.mock.calls.length]).toEqual(['it', 0, 1]);
});

test('a change of the device language makes screens resolve again', async () => {
  const { device, language, notified } = await open({ locales: ['en'] });
  await language.loadAppLanguageOnce();
  notified.mockClear();
  // No choice is made here, so the notice comes from the device's list alone. Without it, screens
  // would go on showing English.
  device.device.locales.set(['it-IT']);
  await vi.waitFor(() => expect(notified).toHaveBeenCalledOnce());
  expect(language.resolve('en')).toBe('it');
});
