import { describe, expect, it } from 'vitest';
import { supportedAppLocales } from '../l10n/locale';
import { appTitleForLocale, brandSloganFor, canonicalLocaleTag, fontFamilyForLocale } from './locale-look';

describe('the look of a language', () => {
  it.each([
    ['zh-TW', 'zh-Hant', 'FennostradaTraditional', '芬諾繪本'],
    ['zh_HK', 'zh-Hant', 'FennostradaTraditional', '芬諾繪本'],
    ['zh-Hant', 'zh-Hant', 'FennostradaTraditional', '芬諾繪本'],
    ['zh-CN', 'zh', 'Roboto', '芬诺绘本'],
    ['pt-PT', 'pt-BR', 'Roboto', 'Fennostrada'],
    ['ja-JP', 'ja', 'FennostradaJapanese', 'Fennostrada'],
    ['en_US', 'en', 'Roboto', 'Fennostrada'],
    ['iw', 'he', 'Roboto', '芬诺绘本'],
    ['in-ID', 'id', 'Roboto', '芬诺绘本'],
  ])('%s is dressed as %s', (tag, canonical, font, title) => {
    expect(canonicalLocaleTag(tag)).toBe(canonical);
    expect(fontFamilyForLocale(tag)).toBe(font);
    expect(appTitleForLocale(tag)).toBe(title);
  });

  it.each(supportedAppLocales.filter((locale) => locale !== 'zh'))('%s has a title and a slogan of its own', (locale) => {
    expect(appTitleForLocale(locale)).not.toBe(appTitleForLocale('zh'));
    expect(brandSloganFor(locale)).not.toBe(brandSloganFor('zh'));
  });

  it('gives every Portuguese the same slogan, and Chinese to languages without one', () => {
    expect(brandSloganFor('pt')).toBe('Entenda histórias. Expresse-se.');
    expect(brandSloganFor('pt_BR')).toBe(brandSloganFor('pt'));
    expect(brandSloganFor('de')).toBe('读懂故事，学会表达');
  });
});
