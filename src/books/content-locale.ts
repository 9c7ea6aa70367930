import { ArgumentError, FormatError } from '../base/errors';
import { isJsonObject, list, orFail, text, type Reader } from '../base/json';

/** The languages in which meanings and translations can be chosen, in the order of every list of choices. */
export const selectableContentLocales = ['zh-Hans', 'en', 'ja'] as const;

export type SelectableContentLocale = (typeof selectableContentLocales)[number];

const spellings: Readonly<Record<string, string>> = {
  zh: 'zh-Hans',
  'zh-cn': 'zh-Hans',
  'zh-sg': 'zh-Hans',
  'zh-hans': 'zh-Hans',
  en: 'en',
  'en-gb': 'en',
  'en-us': 'en',
  ja: 'ja',
  'ja-jp': 'ja',
  'zh-hant': 'zh-Hant',
  vi: 'vi',
  es: 'es',
  it: 'it',
};

/** One spelling for each language of explanations, as the service and the device's records write it. */
export function normalizeContentLocale(tag: string): string {
  const normal = Object.hasOwn(spellings, tag.toLowerCase()) ? spellings[tag.toLowerCase()] : undefined;
  if (!normal) throw new FormatError('Invalid teaching language');
  return normal;
}

export function isSelectableContentLocale(tag: string): tag is SelectableContentLocale {
  return (selectableContentLocales as readonly string[]).includes(tag);
}

/** The given tag if a user may choose it. */
export function requireSelectable(tag: string, given = tag): SelectableContentLocale {
  if (!isSelectableContentLocale(tag)) throw new ArgumentError('locale', 'Unsupported teaching language', given);
  return tag;
}

/** Whether `value` names this language, in whatever spelling. */
export function namesContentLocale(value: unknown, locale: string): value is string {
  return typeof value === 'string' && normalizeContentLocale(value) === locale;
}

export const parseContentLocaleList: Reader<readonly string[]> = (value) => {
  const tags = orFail(list(text), 'Missing content language list')(value).map(normalizeContentLocale);
  if (new Set(tags).size !== tags.length) throw new FormatError('Duplicate content language');
  return tags;
};

/** A short text in the language of explanations; null when the book has none in that language. */
export function parseLocalizedDisplayText(locale: string): Reader<string | null> {
  return (value) => {
    if (!isJsonObject(value)) throw new FormatError('Missing localized display value');
    const available = parseContentLocaleList(value.availableContentLocales).includes(locale);
    const { status, text: shown = null, resolvedContentLocale = null } = value;
    if (status === 'UNAVAILABLE' && shown === null && resolvedContentLocale === null && !available) return null;
    if (status === 'AVAILABLE' && typeof shown === 'string' && shown.trim() && resolvedContentLocale === locale && available) {
      return shown;
    }
    throw new FormatError('Display text language does not match the request');
  };
}
