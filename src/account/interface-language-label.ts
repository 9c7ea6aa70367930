import type { AppLanguage } from '../l10n/locale';
import type { Texts } from '../l10n/texts';

/** The chosen language of the interface. For users who follow the device it also names the language in effect. */
export function interfaceLanguageLabel(chosen: AppLanguage, { locale, region, languageSettings }: Texts<'account'>): string {
  if (chosen !== 'system') return region.languageNames[chosen];
  const names: Readonly<Record<string, string>> = region.languageNames;
  const language = names[locale];
  return language ? languageSettings.followSystemAs({ language }) : languageSettings.followSystem;
}
