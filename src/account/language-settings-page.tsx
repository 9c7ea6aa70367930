import { useCallback, useState } from 'react';
import type { BookContentService } from '../books/book-content-service';
import { selectableContentLocales } from '../books/content-locale';
import { teachingLanguageLabel } from '../books/teaching-language-label';
import type { ServiceRegion } from '../foundation/region';
import type { AppLanguageController } from '../l10n/app-language';
import { canonicalAppLanguage, supportedAppLocales } from '../l10n/locale';
import { textsOf } from '../l10n/use-text';
import { Announcement } from '../ui/announcement';
import { BusyLine } from '../ui/busy-line';
import { Button } from '../ui/button';
import { Failure } from '../ui/failure';
import { Notice } from '../ui/notice';
import { PageFrame } from '../ui/page-frame';
import { type LeaveGuard, useLeaveGuard } from '../ui/pages';
import { useLoaded } from '../ui/use-loaded';
import { useLoader } from '../ui/use-loader';
import { useStore } from '../ui/use-store';
import { LanguageOptions } from './language-options';
import { LanguageOverview, type LanguageSettingsSection } from './language-overview';
import styles from './language-settings-page.module.css';
import { buildTeachingSection } from './teaching-section-model';
import { useLanguageChoice } from './use-language-choice';

const { useText } = textsOf('account');

interface LanguageSettingsPageProps {
  readonly appLanguage: AppLanguageController;
  readonly content: BookContentService;
  readonly region: ServiceRegion;
}

/** The language of the interface and that of explanations. What is chosen holds at once. */
export function LanguageSettingsPage({ appLanguage, content, region }: LanguageSettingsPageProps) {
  const text = useText();
  const { preference } = content;
  const chosenLanguage = useStore(appLanguage.preference);
  const teachingLanguage = useStore(preference.state);
  const service = useLoader(useCallback(() => content.loadContentCapabilities(), [content]));
  const { content: capabilities, failure, loading } = useLoaded(service);
  /** Undefined until the first one is opened. */
  const [section, setSection] = useState<LanguageSettingsSection | null>();
  const choice = useLanguageChoice({ appLanguage, contentLocale: preference, region });
  const { busy, forgetFailure } = choice;
  const teaching = buildTeachingSection(teachingLanguage, capabilities);

  const backToOverview: LeaveGuard = useCallback(
    async ({ byLink }) => {
      if (!busy) {
        setSection(null);
        forgetFailure();
      }
      return byLink;
    },
    [busy, forgetFailure],
  );
  useLeaveGuard(section || busy ? backToOverview : null);

  async function closeWhen(taken: Promise<boolean>): Promise<void> {
    if (await taken) setSection(null);
  }

  const titles = { interface: text.region.appLanguage, teaching: text.region.learningExplanations };
  const title = section ? titles[section] : text.languageSettings.title;
  return (
    <PageFrame title={title} backTestId="fennostrada-language-back">
      <Announcement>{section !== undefined && title}</Announcement>
      <BusyLine top busy={busy} />
      <div className={styles.page} aria-busy={busy}>
        <Failure>{choice.failure}</Failure>
        {section === 'interface' && (
          <LanguageOptions
            name="interface-language"
            options={[
              { code: 'system', label: text.languageSettings.followSystem },
              ...supportedAppLocales.map((code) => ({ code, label: text.region.languageNames[code] })),
            ]}
            current={chosenLanguage}
            busy={busy}
            onChoose={(code) => void closeWhen(choice.takeInterfaceLanguage(canonicalAppLanguage(code)))}
          />
        )}
        {section === 'teaching' && teaching && (
          <LanguageOptions
            name="teaching-language"
            options={selectableContentLocales.map((code) => ({
              code,
              label: teachingLanguageLabel(code, text),
              disabled: !teaching.available.includes(code),
            }))}
            current={teaching.current}
            busy={busy}
            onChoose={(code) => void closeWhen(choice.takeTeachingLanguage(code))}
          />
        )}
        {(!section || (section === 'teaching' && !teaching)) && (
          <LanguageOverview
            appLanguage={chosenLanguage}
            teaching={teaching}
            loading={loading}
            region={region}
            onOpen={setSection}
          />
        )}
        {!section && failure !== null && (
          <Notice
            icon="offline"
            action={
              <Button kind="text" size="small" busy={loading} onClick={() => void service.load()}>
                {text.shell.retry}
              </Button>
            }
          >
            {text.region.loadLanguageSettingsFailed}
          </Notice>
        )}
      </div>
    </PageFrame>
  );
}
