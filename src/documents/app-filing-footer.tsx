import { tryParseUri } from '../foundation/urls';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import styles from './app-filing-footer.module.css';
import type { OpenExternally } from './document-links';

const { useText } = textsOf('documents');

interface AppFilingInfo {
  /** The number under which the app is registered with the authorities; empty before it is registered. */
  readonly number: string;
  /** Where the number can be looked up. */
  readonly site: string;
}

/** In mainland China an app must show its registration. Its publisher enters the number. */
export const appFiling: AppFilingInfo = { number: '沪ICP备00000000号-1A', site: 'https://beian.miit.gov.cn/' };

interface AppFilingFooterProps {
  readonly filing: AppFilingInfo;
  readonly openExternally: OpenExternally;
}

export function AppFilingFooter({ filing: { number, site }, openExternally }: AppFilingFooterProps) {
  const { compliance } = useText();
  const { showToast } = useMessenger();
  if (!number) return null;

  const openFilingSite = async () => {
    if (!tryParseUri(site)) showToast(compliance.invalidFilingAddress, { tone: 'error' });
    else if (!(await openExternally(site).catch(() => false))) showToast(compliance.openFilingSystemFailed, { tone: 'error' });
  };

  return (
    <footer className={styles.footer}>
      <p>{compliance.filingNumber ? compliance.labelAndValue({ label: compliance.filingNumber, value: number }) : number}</p>
      {site && (
        <button type="button" className={styles.site} onClick={() => void openFilingSite()}>
          <Icon name="external-link" size={14} />
          <span>{site}</span>
        </button>
      )}
    </footer>
  );
}
