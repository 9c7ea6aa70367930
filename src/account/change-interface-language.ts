import { isTimeout, withTimeout } from '../base/timing';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import type { ServiceRegion } from '../foundation/region';
import type { AppLanguageController } from '../l10n/app-language';
import type { AppLanguage, AppLocale } from '../l10n/locale';
import { fetchTexts, showTexts } from '../l10n/texts';
import { canReload, reload } from '../ui/reload';

/** The words of the wanted language can't be had now. */
export class UnreachableTextsError extends Error {}

export interface Languages {
  readonly appLanguage: AppLanguageController;
  readonly contentLocale: ContentLocalePreference;
  readonly region: ServiceRegion;
}

/** Turns the app to another language once its words are here. Explanations keep theirs. */
export async function changeInterfaceLanguage(
  { appLanguage, contentLocale, region }: Languages,
  next: AppLanguage,
): Promise<void> {
  const locale = appLanguage.resolveIn(region, next);
  const found = await findTexts(locale);
  if (next !== appLanguage.preference.get()) {
    await appLanguage.setAppLanguage(next);
    await contentLocale.keepTeachingLanguage();
  }
  // Also when it was chosen before, and the app has started without it.
  await (found ? showTexts(locale) : reload());
}

/** False when they are gone, because a newer version has taken the place of this one: the next start finds them. */
async function findTexts(locale: AppLocale): Promise<boolean> {
  try {
    await withTimeout(fetchTexts(locale), 15_000);
    return true;
  } catch (cause) {
    if (isTimeout(cause) || !(await canReload())) throw new UnreachableTextsError('No texts', { cause });
    return false;
  }
}
