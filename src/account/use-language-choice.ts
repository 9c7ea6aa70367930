import { logWarn, stackTraceOf } from '../foundation/logger';
import type { AppLanguage } from '../l10n/locale';
import { textsOf } from '../l10n/use-text';
import { useSending } from '../ui/use-sending';
import { changeInterfaceLanguage, UnreachableTextsError, type Languages } from './change-interface-language';

const { useText } = textsOf('account');

/** Applies the choices of the language page, one at a time. Each call returns whether the choice is in effect. */
export function useLanguageChoice(languages: Languages) {
  const { shell, languageSettings } = useText();
  const { send, ...sending } = useSending((error) =>
    error instanceof UnreachableTextsError ? shell.checkConnection : languageSettings.saveFailed,
  );
  const take = (change: () => Promise<void>) =>
    send(() =>
      change().catch((error: unknown) => {
        logWarn('LanguageSettings', 'Could not save language', error, stackTraceOf(error));
        throw error;
      }),
    );
  return {
    ...sending,
    takeTeachingLanguage: (code: string) => take(() => languages.contentLocale.selectTeachingLanguage(code)),
    takeInterfaceLanguage: (next: AppLanguage) => take(() => changeInterfaceLanguage(languages, next)),
  };
}
