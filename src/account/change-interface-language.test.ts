import { expect, test } from 'vitest';
import { ContentLocalePreference } from '../books/content-locale-preference';
import { AppLanguageController } from '../l10n/app-language';
import type { AppLanguage } from '../l10n/locale';
import { memoryPlatform } from '../platform/memory-platform';
import { changeInterfaceLanguage } from './change-interface-language';

test.each<[string, AppLanguage, object]>([
  ['a change of the app’s language leaves explanations in theirs', 'it', { locale: 'en', explicit: true }],
  ['a tap on the language that is chosen already changes nothing', 'system', { locale: 'ja', explicit: false }],
])('%s, also when the device speaks another one at the next start', async (_, next, expected) => {
  const platform = memoryPlatform({ locales: ['en'] });
  const start = async () => {
    const appLanguage = new AppLanguageController({ ...platform, warn: () => undefined });
    const contentLocale = new ContentLocalePreference(platform.loadPreferences, () => appLanguage.resolve('en'));
    await appLanguage.migrateAppLanguage();
    await contentLocale.loadTeachingLanguage();
    return { appLanguage, contentLocale, region: 'CN' as const };
  };
  await changeInterfaceLanguage(await start(), next);
  platform.device.locales.set(['ja']);
  expect((await start()).contentLocale.state.get()).toMatchObject(expected);
});
