/*
 * Puts together the account security page from the overview, the ways to sign in and the card for
 * deletion. One AccountSecurity holds a loader for each of the first two. The page follows both,
 * and its reload asks for both again on opening, on pulling down, on retry and when the verified
 * phone number changes. Each can fail by itself, and a notice then takes the place of that part
 * alone. The cards report what they send through two senders, whose busy states together lock the
 * whole page.
 */
import { useCallback, useEffect, useState } from 'react';
import type { Loaded } from '../base/loader';
import { textsOf } from '../l10n/use-text';
import { BusyLine } from '../ui/busy-line';
import { Button } from '../ui/button';
import { useMessenger } from '../ui/messenger-view';
import { Notice } from '../ui/notice';
import { PageFrame } from '../ui/page-frame';
import { PullToRefresh } from '../ui/pull-to-refresh';
import { LoadingView } from '../ui/spinner';
import { useLoaded } from '../ui/use-loaded';
import { useStore } from '../ui/use-store';
import { accountErrorText } from './account-errors';
import { AccountOverviewCard } from './account-overview-card';
import { AccountSecurity, type AccountSecurityParts } from './account-security';
import styles from './account-security-page.module.css';
import { DeleteAccountCard } from './delete-account-card';
import { IdentitiesCard } from './identities-card';
import { useSending } from './use-sending';
import { isPhoneVerified, type UserProfileApi } from './user-profile';

const { useText } = textsOf('account');

/**
 * What belongs to AccountSecurityParts is handed on to AccountSecurity as it is. The two fields
 * here are for the page itself.
 */
interface AccountSecurityPageProps extends AccountSecurityParts {
  /**
   * A function, so that each drawing of the page gets the time of that moment.
   */
  readonly serviceTime: () => number;
  readonly userProfile: Pick<UserProfileApi, 'profile'>;
}

/** How the account stands, the ways into it, and the way out of it for good. */
export function AccountSecurityPage({ serviceTime, userProfile, ...parts }: AccountSecurityPageProps) {
  const { accountSecurity: text } = useText();
  // Made once, from the parts of the first drawing; later ones are not picked up. A new object
  // each time would also make a new reload, and the effect below would then load again after every
  // drawing.
  const [security] = useState(() => new AccountSecurity(parts));
  // The two are treated differently after a failure: an overview that is still there stays on the
  // page, while the identities give way to a notice. The card for deletion needs both without a
  // failure.
  const overview = useLoaded(security.overview);
  const identities = useLoaded(security.identities);
  // One change at a time on the whole page, each with its failure where it was asked for.
  const changing = useSending();
  const deleting = useSending();
  // Either sender locks all the cards, so an account can't be deleted while a way to sign in is
  // being changed.
  const busy = changing.busy || deleting.busy;
  const { showSnackMessage } = useMessenger();
  // Resolves when both parts are done, which lets pulling down and the retry buttons wait for it.
  // The message appears only if both failed, and gives the overview's reason; a single failure is
  // left to the page itself.
  const reload = useCallback(async () => {
    await security.reload();
    // Read from the loaders after the wait, because "overview" and "identities" above still hold
    // what they were when this function was made.
    const failures = [security.overview, security.identities].map(({ state }) => state.get().failure);
    if (failures.every((failure) => failure !== null)) showSnackMessage(accountErrorText(failures[0]), { tone: 'error' });
  }, [security, showSnackMessage]);
  // The number counts only once it is verified. Until then the value is false or empty, so
  // verifying a number that was already there changes it too and loads the page again.
  const phone = useStore(userProfile.profile.state, ({ content }) => content && isPhoneVerified(content) && content.phone);
  // Loads again when the phone number changes: the guardian comes back from its page, sometimes before its last answer.
  useEffect(() => void reload(), [reload, phone]);

  // A part has settled once it has content or a failure. The spinner stays until both have, so a
  // quick overview waits for slow identities. A part that keeps its content while it loads again
  // doesn't bring the spinner back.
  const waiting = [overview, identities].some(({ content, failure }) => content === null && failure === null);
  return (
    <PageFrame title={text.title}>
      <PullToRefresh onRefresh={reload} />
      <BusyLine top busy={busy} />
      {waiting ? (
        <LoadingView />
      ) : (
        <>
          {overview.content ? (
            <AccountOverviewCard
              security={security}
              account={overview.content}
              identities={identities.content ?? []}
              busy={busy}
              now={serviceTime()}
            />
          ) : (
            <Missing {...overview} title={text.loadAccountFailed} testId="account-security.account.retry" onRetry={reload} />
          )}
          {identities.failure === null ? (
            <IdentitiesCard
              security={security}
              account={overview.content}
              identities={identities.content ?? []}
              sending={changing}
              busy={busy}
            />
          ) : (
            <Missing {...identities} title={text.loadMethodsFailed} testId="account-security.identities.retry" onRetry={reload} />
          )}
          {overview.content && overview.failure === null && identities.failure === null && (
            <DeleteAccountCard security={security} account={overview.content} sending={deleting} busy={busy} />
          )}
        </>
      )}
    </PageFrame>
  );
}

/**
 * The names match those of a loaded part, so the page can spread one into the notice.
 */
interface MissingProps extends Pick<Loaded<unknown>, 'failure' | 'loading'> {
  readonly title: string;
  readonly testId: string;
  /**
   * The page's own reload: it asks for both parts again, not only for the one that is missing.
   */
  readonly onRetry: () => Promise<void>;
}

/** In the place of a part that could not be loaded. An old list of ways to sign in would mislead. */
function Missing({ failure, loading, title, testId, onRetry }: MissingProps) {
  const { shell } = useText();
  return (
    <Notice
      icon="offline"
      action={
        <Button kind="text" size="small" busy={loading} data-testid={testId} onClick={() => void onRetry()}>
          {shell.retry}
        </Button>
      }
    >
      <strong className={styles.missing}>{title}</strong>
      {accountErrorText(failure)}
    </Notice>
  );
}
