import type { AppLanguage } from '../l10n/locale';
import type { Texts } from '../l10n/texts';

/** What is chosen for the interface; for those who follow the device also what that comes to. */
export function interfaceLanguageLabel(chosen: AppLanguage, { locale, region, languageSettings }: Texts<'account'>): string {
  if (chosen !== 'system') return region.languageNames[chosen];
  const names: Readonly<Record<string, string>> = region.languageNames;
  const language = names[locale];
  return language ? languageSettings.followSystemAs({ language }) : languageSettings.followSystem;
}
