/*
 * Draws the first part of the account security page: the account's status, its primary and current
 * ways to sign in and, in the region CN, the phone number with a button to its own page.
 * Everything shown comes from the props, and the card loads nothing itself. Helpers turn the
 * records into words, so a new status or provider needs its text there and not in the markup.
 */
import type { Texts } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { ListCard, ListRow } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { isSms, providerCode, type AccountIdentity, type AccountOverview } from './account-records';
import { AccountSection } from './account-section';
import type { AccountSecurity } from './account-security';
import { ActionRow } from './action-row';
import { hasVerifiedPhone, phoneContactText } from './phone-contact';
import { loginProviderLabel } from './profile-texts';

const { useText } = textsOf('account');

interface AccountOverviewCardProps {
  /**
   * Read here for its region alone, which decides whether the phone number is shown.
   */
  readonly security: AccountSecurity;
  readonly account: AccountOverview;
  /**
   * Looked through for an SMS identity, which phoneContactText takes into account. The page passes
   * an empty list as long as none are loaded, and that reads as having no SMS identity.
   */
  readonly identities: readonly AccountIdentity[];
  /**
   * True while any change on the page is being sent. The button to the phone page is off for that
   * time.
   */
  readonly busy: boolean;
  /**
   * The service's time in milliseconds, against which phoneContactText tells whether a number that
   * awaits verification has run out of time.
   */
  readonly now: number;
}

/** How the account stands at a glance, and the number by which its owner is known. */
export function AccountOverviewCard({ security, account, identities, busy, now }: AccountOverviewCardProps) {
  const text = useText();
  const { accountSecurity } = text;
  const pages = usePages();
  // Both can be null, but they are told differently: without a primary provider the row says that
  // none is linked, without a current one the row is left out.
  const { primaryProvider, currentLoginProvider } = account;
  return (
    <>
      <AccountSection title={accountSecurity.overview}>
        <ListCard>
          <ListRow icon="shield" title={accountSecurity.status} value={accountStatusText(account.status, text)} />
          <ListRow
            icon="star"
            tone="sun"
            title={accountSecurity.primaryMethod}
            value={primaryProvider === null ? accountSecurity.notLinked : loginProviderLabel(primaryProvider, text)}
          />
          {currentLoginProvider && (
            <ListRow icon="check" title={accountSecurity.currentMethod} value={loginProviderLabel(currentLoginProvider, text)} />
          )}
        </ListCard>
      </AccountSection>
      {security.region === 'CN' && (
        <AccountSection title={accountSecurity.contacts}>
          <ListCard>
            <ActionRow
              icon="phone"
              tone="coral"
              title={accountSecurity.phoneNumber}
              note={phoneContactText(account, identities.some(isSms), text, now)}
            >
              <Button
                kind="tonal"
                size="small"
                disabled={busy}
                data-testid="account-security.phone-verification"
                onClick={() => void pages.push('phone')}
              >
                {hasVerifiedPhone(account) ? accountSecurity.manage : accountSecurity.verify}
              </Button>
            </ActionRow>
          </ListCard>
        </AccountSection>
      )}
    </>
  );
}

/**
 * The status is compared trimmed and in capitals, so " disabled" is told as DISABLED. One that
 * isn't known here is shown as it was sent, and a blank one as "-", so the row is never empty.
 */
function accountStatusText(status: string, { accountSecurity: { statuses } }: Texts<'account'>): string {
  switch (providerCode(status)) {
    case 'ACTIVE':
      return statuses.normal;
    case 'DISABLED':
      return statuses.disabled;
    case 'DELETED':
      return statuses.deleted;
    case 'PENDING_DELETION':
      return statuses.deleting;
    default:
      return status.trim() || '-';
  }
}
