import type { Loader } from '../base/loader';
import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import { ListRow } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { useStore } from '../ui/use-store';
import { isPhoneVerified, type UserProfile } from './user-profile';

const { useText } = textsOf('account');

interface AccountSecurityRowProps {
  readonly profile: Loader<UserProfile>;
  readonly region: ServiceRegion;
}

/** The way to the account's security. It says when there is something to do: without a phone, an account can be lost. */
export function AccountSecurityRow({ profile, region }: AccountSecurityRowProps) {
  const { me, accountSecurity } = useText();
  const pages = usePages();
  const unproven = useStore(profile.state, ({ content }) => content !== null && !isPhoneVerified(content)) && region === 'CN';
  return (
    <ListRow
      icon="lock"
      title={me.accountSecurity}
      note={region === 'CN' && (unproven ? accountSecurity.noVerifiedPhone : me.accountSecurityNote)}
      dot={unproven}
      data-testid="profile-account-security-entry"
      onClick={() => void pages.push('accountSecurity')}
    />
  );
}
