import { logWarn, stackTraceOf } from '../foundation/logger';
import type { Texts } from '../l10n/texts';
import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Icon } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import {
  ContentLocaleChoiceRequiredError,
  ContentLocaleUnavailableError,
  ContentLocaleUnsupportedError,
} from './book-content-service';
import styles from './content-language-choice-view.module.css';
import { isSelectableContentLocale } from './content-locale';
import type { ContentLocalePreference } from './content-locale-preference';
import { teachingLanguageLabel } from './teaching-language-label';

type ContentLocaleError = ContentLocaleChoiceRequiredError | ContentLocaleUnavailableError | ContentLocaleUnsupportedError;

/** Whether the user can mend this failure by choosing another language of explanations. */
export function isContentLocaleError(error: unknown): error is ContentLocaleError {
  return (
    error instanceof ContentLocaleChoiceRequiredError ||
    error instanceof ContentLocaleUnavailableError ||
    error instanceof ContentLocaleUnsupportedError
  );
}

interface ContentLanguageChoiceViewProps {
  readonly error: ContentLocaleError;
  readonly preference: ContentLocalePreference;
  readonly onRetry: () => void;
}

/** Stands in place of content that isn't explained in the chosen language. The page loads again by itself after a choice. */
export function ContentLanguageChoiceView({ error, preference, onRetry }: ContentLanguageChoiceViewProps) {
  const text = useText();
  const { showToast } = useMessenger();

  async function selectForAll(code: string): Promise<void> {
    try {
      await preference.selectTeachingLanguage(code);
    } catch (failure) {
      logWarn('TeachingLanguage', 'Could not save teaching language', failure, stackTraceOf(failure));
      showToast(text.region.saveLanguageFailed, { tone: 'error' });
    }
  }

  return (
    <div className={styles.view}>
      <Icon name="globe" size={56} className={styles.icon} />
      <p className={styles.message}>{messageOf(error, text)}</p>
      {error instanceof ContentLocaleUnavailableError && <p>{text.bookshelf.chooseExplanationLanguageNote}</p>}
      {choicesOf(error, preference, selectForAll, text).map(({ testId, label, choose }) => (
        <Button key={testId} data-testid={testId} kind="tonal" tone="secondary" size="child" wide onClick={choose}>
          {label}
        </Button>
      ))}
      <Button kind="text" onClick={onRetry}>
        {text.shell.retry}
      </Button>
    </div>
  );
}

function messageOf(error: ContentLocaleError, text: Texts): string {
  if (error instanceof ContentLocaleChoiceRequiredError) return text.region.explanationsNotInInterfaceLanguage;
  if (error instanceof ContentLocaleUnavailableError) return text.bookshelf.explanationLanguageNotInRevision;
  return text.bookshelf.explanationLanguageNotInService;
}

interface Choice {
  readonly testId: string;
  readonly label: string;
  readonly choose: () => void;
}

function choicesOf(
  error: ContentLocaleError,
  preference: ContentLocalePreference,
  selectForAll: (code: string) => Promise<void>,
  text: Texts,
): readonly Choice[] {
  if (error instanceof ContentLocaleChoiceRequiredError) {
    return error.choices.map((code) => ({
      testId: `content-language-select-${code}`,
      label: teachingLanguageLabel(code, text),
      choose: () => void selectForAll(code),
    }));
  }
  if (error instanceof ContentLocaleUnavailableError) {
    const { availability } = error;
    return availability.availableContentLocales.filter(isSelectableContentLocale).map((code) => ({
      testId: `content-language-choose-${code}`,
      label: teachingLanguageLabel(code, text),
      choose: () => preference.chooseBookContentLocale(availability, code),
    }));
  }
  return [
    {
      testId: 'content-language-use-chinese',
      label: text.bookshelf.explainInChinese,
      choose: () => void selectForAll('zh-Hans'),
    },
  ];
}
