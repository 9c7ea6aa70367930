import { useLayoutEffect } from 'react';
import { parseLocaleTag, type Locale } from '../l10n/locale';

/** The language as titles, fonts and slogans know it: "zh-Hant" for readers of Traditional Chinese, "pt-BR" for any Portuguese. */
export function canonicalLocaleTag(tag: string): string {
  const { language, script, region } = currentCodes(tag);
  if (language === 'pt') return 'pt-BR';
  const traditional = script === 'Hant' || ['TW', 'HK', 'MO'].includes(region ?? '');
  return language === 'zh' && traditional ? 'zh-Hant' : language;
}

/** Devices still send codes that were replaced long ago: "in" for Indonesian, "iw" for Hebrew. */
function currentCodes(tag: string): Locale {
  try {
    const { language, script, region } = new Intl.Locale(tag.replaceAll('_', '-'));
    return { language, script, region };
  } catch {
    return parseLocaleTag(tag);
  }
}

export function fontFamilyForLocale(tag: string): string {
  const families: Record<string, string> = { ja: 'FennostradaJapanese', 'zh-Hant': 'FennostradaTraditional' };
  return families[canonicalLocaleTag(tag)] ?? 'Roboto';
}

const english = 'Fennostrada';
const titles: Record<string, string> = {
  en: english,
  ja: english,
  es: english,
  it: english,
  'pt-BR': english,
  'zh-Hant': '芬諾繪本',
};

export function appTitleForLocale(tag: string): string {
  return titles[canonicalLocaleTag(tag)] ?? '芬诺绘本';
}

const slogans: Record<string, string> = {
  en: 'Understand stories. Express yourself.',
  ja: '物語を理解し、自分の言葉で伝える',
  es: 'Comprende cuentos. Exprésate.',
  it: 'Comprendi le storie. Esprimiti.',
  'pt-BR': 'Entenda histórias. Expresse-se.',
  'zh-Hant': '讀懂故事，學會表達',
};

export function brandSloganFor(tag: string): string {
  return slogans[canonicalLocaleTag(tag)] ?? '读懂故事，学会表达';
}

/** Turns the document to a language: its title, its letter forms, and the voice that reads it aloud. */
export function useDocumentLocale(tag: string): void {
  useLayoutEffect(() => {
    document.title = appTitleForLocale(tag);
    document.documentElement.lang = tag.replaceAll('_', '-');
    document.documentElement.style.setProperty('--font-locale', fontFamilyForLocale(tag));
  }, [tag]);
}
