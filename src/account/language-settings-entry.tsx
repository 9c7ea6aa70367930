import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { usePages } from '../ui/pages';

const { useText } = textsOf('account');

export function LanguageSettingsEntry() {
  const text = useText();
  const pages = usePages();
  return (
    <Button
      kind="tonal"
      tone="secondary"
      size="small"
      icon="globe"
      data-testid="fennostrada-language-entry"
      onClick={() => void pages.push('language')}
    >
      {text.languageSettings.language}
    </Button>
  );
}
