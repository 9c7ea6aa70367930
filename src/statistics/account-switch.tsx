import { Notice } from '../ui/notice';
import { usePages } from '../ui/pages';
import { SelectField } from '../ui/select-field';
import { LoadingView } from '../ui/spinner';
import { IconMessageView, RetryMessageView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import styles from './account-switch.module.css';
import { useText } from './formats';
import { shareAccountName, sharingErrorMessageOf, type StatisticsShareAccount } from './sharing-api';
import { noSharing, type StatisticsTabPageState } from './statistics-tab-page-state';

interface WithViewer {
  readonly viewer: StatisticsTabPageState;
}

interface AccountSwitchProps extends WithViewer {
  readonly onChoose: (account: StatisticsShareAccount | null) => void;
}

/** Chooses whose statistics are shown, when other accounts share theirs with the user. */
export function AccountSwitch({ viewer, onChoose }: AccountSwitchProps) {
  const { sharing } = useText();
  const { selectedAccount, shareUnavailable, content } = useStore(viewer.state);
  const lists = useStore(viewer.sharingLists.state);
  const { failure } = useStore(content.state);
  const { viewing } = lists.content ?? noSharing;
  const shown = selectedAccount?.shareId ?? '';
  const own = { value: '', label: sharing.myStatistics };
  const accounts = viewing.map((account) => ({ value: account.shareId, label: shareAccountName(account) }));
  // If the figures failed to load as well, they already say so, with a button to try again.
  const refusal = lists.failure === null || failure !== null ? null : sharingErrorMessageOf(lists.failure);
  const message = shareUnavailable ? sharing.accessEndedOwnShown : refusal;
  return (
    <>
      {viewing.length > 0 && (
        <div className={styles.field}>
          <SelectField
            label={sharing.viewing}
            options={[own, ...accounts]}
            value={shown}
            onChange={(chosen) => onChoose(viewing.find(({ shareId }) => shareId === chosen) ?? null)}
            data-testid={`statistics-account-${shown || 'self'}`}
          />
        </div>
      )}
      <div aria-live="polite" className={styles.message}>
        {message !== null && <Notice>{message}</Notice>}
      </div>
    </>
  );
}

/** Stands in place of the figures while the account that a link names is looked for, and when it can't be shown. */
export function RequestedAccount({ viewer }: WithViewer) {
  const { sharing } = useText();
  const pages = usePages();
  const requested = useStore(viewer.state, (state) => state.requested);
  const { loading, failure } = useStore(viewer.sharingLists.state);
  if (requested === 'failed') {
    return (
      <IconMessageView
        icon="people"
        message={sharing.requestedUnavailable}
        actionLabel={sharing.myStatistics}
        onAction={() => pages.go('statistics')}
      />
    );
  }
  if (failure === null) return <LoadingView />;
  const retry = () => void viewer.loadSharingLists();
  return <RetryMessageView message={sharingErrorMessageOf(failure)} busy={loading} onRetry={retry} />;
}
