import type { Texts } from '../l10n/texts';

/** The name of a language of explanations. Other codes than those that can be chosen stand for themselves. */
export function teachingLanguageLabel(code: string, text: Texts): string {
  const { zh, en, ja } = text.region.languageNames;
  const names: Readonly<Record<string, string>> = { 'zh-Hans': zh, en, ja };
  return names[code] ?? code;
}
