/** The languages of the interface, in the order in which they are offered. */
export const supportedAppLocales = ['zh', 'en', 'ja', 'es', 'zh-Hant', 'it', 'pt-BR'] as const;

export type AppLocale = (typeof supportedAppLocales)[number];

/** What the user chose: a language, or to follow the device. */
export type AppLanguage = 'system' | AppLocale;

export interface Locale {
  readonly language: string;
  readonly script: string | undefined;
  readonly region: string | undefined;
}

/** Reads `zh_hant_tw`, `pt-br` or `en-US-posix`; parts other than language, script and region don't matter. */
export function parseLocaleTag(tag: string): Locale {
  const [language = '', ...parts] = tag.replaceAll('_', '-').split('-');
  const script = parts.find((part) => part.length === 4);
  return {
    language: language.toLowerCase(),
    script: script && script.charAt(0).toUpperCase() + script.slice(1).toLowerCase(),
    region: parts.find((part) => part.length === 2 || part.length === 3)?.toUpperCase(),
  };
}

const traditionalChineseRegions = ['TW', 'HK', 'MO'];

export function matchSupportedLocale(tag: string): AppLocale | undefined {
  const { language, script, region = '' } = parseLocaleTag(tag);
  if (language === 'zh') {
    const traditional = script ? script === 'Hant' : traditionalChineseRegions.includes(region);
    return traditional ? 'zh-Hant' : 'zh';
  }
  // No other language is offered in two forms: a device set to European Portuguese gets the Brazilian texts.
  return supportedAppLocales.find((supported) => parseLocaleTag(supported).language === language);
}

/** A stored preference as it counts today; what was never or is no longer offered follows the device. */
export function canonicalAppLanguage(stored: string): AppLanguage {
  if (!/^[A-Za-z]{2,8}([-_][A-Za-z0-9]{2,8})*$/.test(stored)) return 'system';
  return matchSupportedLocale(stored) ?? 'system';
}

/** The language in effect: the chosen one, else the device's first that is offered, else the fallback. */
export function resolveAppLocale(preference: AppLanguage, systemLocales: readonly string[], fallback: string): AppLocale {
  if (preference !== 'system') return preference;
  for (const tag of [...systemLocales, fallback]) {
    const match = matchSupportedLocale(tag);
    if (match) return match;
  }
  return 'zh';
}

export function defaultLocaleForRegion(serviceRegion: string): AppLocale {
  return serviceRegion === 'CN' ? 'zh' : 'en';
}
