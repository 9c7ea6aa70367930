import { useCallback, useState } from 'react';
import { errorKind } from '../base/errors';
import { withTimeout } from '../base/timing';
import type { ContentLocalePreference } from '../books/content-locale-preference';
import { logWarn, stackTraceOf } from '../foundation/logger';
import type { ServiceRegion } from '../foundation/region';
import type { AppLanguageController } from '../l10n/app-language';
import { defaultLocaleForRegion, type AppLanguage } from '../l10n/locale';
import { fetchTexts, showTexts } from '../l10n/texts';

/** `unreachable`: the words of the wanted language can't be had now. */
type LanguageChoiceFailure = 'unreachable' | 'notSaved';

/** Applies the choices of the language page, one at a time. Each call returns whether the choice is in effect. */
export function useLanguageChoice(
  appLanguage: AppLanguageController,
  contentLocale: ContentLocalePreference,
  region: ServiceRegion,
) {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<LanguageChoiceFailure | null>(null);

  async function take(change: () => Promise<LanguageChoiceFailure | null>): Promise<boolean> {
    setBusy(true);
    setFailure(null);
    const failed = await change().catch((error: unknown) => {
      logWarn('LanguageSettings', 'Could not save language', error, stackTraceOf(error));
      return 'notSaved' as const;
    });
    setFailure(failed);
    setBusy(false);
    return failed === null;
  }

  return {
    busy,
    failure,
    forgetFailure: useCallback(() => setFailure(null), []),
    takeTeachingLanguage: (saved: Promise<void>) => take(() => saved.then(() => null)),
    takeInterfaceLanguage: (next: AppLanguage) =>
      take(async () => {
        const locale = appLanguage.resolve(defaultLocaleForRegion(region), next);
        try {
          await withTimeout(fetchTexts(locale), 15_000);
        } catch (error) {
          logWarn('LanguageSettings', `texts_failed type=${errorKind(error)}`);
          return 'unreachable';
        }
        await contentLocale.keepTeachingLanguage();
        await appLanguage.setAppLanguage(next);
        // Also when it was chosen before, and the app has started without it.
        await showTexts(locale);
        return null;
      }),
  };
}
