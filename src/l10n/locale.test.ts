import { expect, test } from 'vitest';
import { canonicalAppLanguage, matchSupportedLocale, resolveAppLocale, type AppLanguage } from './locale';

test.each([
  ['zh', 'zh'],
  ['zh-CN', 'zh'],
  ['zh-SG', 'zh'],
  ['zh-Hans-HK', 'zh'],
  ['zh-TW', 'zh-Hant'],
  ['zh-HK', 'zh-Hant'],
  ['zh_hant_cn', 'zh-Hant'],
  ['pt-PT', 'pt-BR'],
  ['en-US-posix', 'en'],
  ['fr', undefined],
  ['iw-IL', undefined],
])('a device set to %s reads %s', (tag, locale) => {
  expect(matchSupportedLocale(tag)).toBe(locale);
});

test.each([
  ['system', 'system'],
  ['zh_Hant', 'zh-Hant'],
  ['PT', 'pt-BR'],
  ['de', 'system'],
  ['en us', 'system'],
  ['', 'system'],
])('the stored preference "%s" counts as %s', (stored, language) => {
  expect(canonicalAppLanguage(stored)).toBe(language);
});

test.each<[AppLanguage, string[], string, string]>([
  ['zh-Hant', ['en-US'], 'en', 'zh-Hant'],
  ['system', ['fr-FR', 'ja-JP'], 'en', 'ja'],
  ['system', ['fr-FR'], 'en', 'en'],
  ['system', [], 'fr', 'zh'],
])('%s on a device with %j and the fallback %s shows %s', (preference, device, fallback, locale) => {
  expect(resolveAppLocale(preference, device, fallback)).toBe(locale);
});
