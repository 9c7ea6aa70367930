import type { ReactNode } from 'react';
import { teachingLanguageLabel } from '../books/teaching-language-label';
import type { ServiceRegion } from '../foundation/region';
import type { AppLanguage } from '../l10n/locale';
import { textsOf } from '../l10n/use-text';
import { ListCard, ListRow } from '../ui/list-row';
import { interfaceLanguageLabel } from './interface-language-label';
import styles from './language-settings-page.module.css';
import type { TeachingSectionModel } from './teaching-section-model';

const { useText } = textsOf('account');

export type LanguageSettingsSection = 'interface' | 'teaching';

interface LanguageOverviewProps {
  readonly appLanguage: AppLanguage;
  readonly teaching: TeachingSectionModel | null;
  /** What the service offers isn't known yet, or not again. */
  readonly loading: boolean;
  readonly region: ServiceRegion;
  readonly onOpen: (section: LanguageSettingsSection) => void;
}

/** What is set now, and what each setting is for. */
export function LanguageOverview({ appLanguage, teaching, loading, region, onOpen }: LanguageOverviewProps) {
  const text = useText();
  return (
    <>
      <Setting note={text.region.appLanguageNote}>
        <ListRow
          icon="globe"
          title={text.region.appLanguage}
          note={interfaceLanguageLabel(appLanguage, text)}
          onClick={() => onOpen('interface')}
          data-testid="interface-language-entry"
        />
      </Setting>
      {teaching && (
        <Setting note={text.region.explanationLanguageNote}>
          <ListRow
            icon="bulb"
            tone="sun"
            title={text.region.learningExplanations}
            note={
              teaching.current === null
                ? text.region.explanationsNotInInterfaceLanguage
                : teachingLanguageLabel(teaching.current, text)
            }
            disabled={loading}
            onClick={() => onOpen('teaching')}
            data-testid="teaching-language-entry"
          />
          {teaching.available.length === 1 && teaching.complete && !loading && (
            <p className={styles.only}>{text.region.otherExplanationLanguagesNote}</p>
          )}
        </Setting>
      )}
      <ListCard>
        <ListRow icon="info" title={text.languageSettings.serviceRegion} value={text.languageSettings.regions[region]} />
      </ListCard>
    </>
  );
}

function Setting({ note, children }: { readonly note: string; readonly children: ReactNode }) {
  return (
    <div className={styles.setting}>
      <ListCard>{children}</ListCard>
      <p>{note}</p>
    </div>
  );
}
