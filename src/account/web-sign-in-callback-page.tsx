import { useMemo } from 'react';
import { WebOAuthCallbackPage } from '../auth/web-oauth-callback-page';
import { textsOf } from '../l10n/use-text';
import type { SecureStore } from '../platform/secure-store';
import { useMessenger } from '../ui/messenger-view';
import { accountErrorCode, accountErrorText } from './account-errors';
import { AccountSecurity, type AccountSecurityParts } from './account-security';
import { loginProviderLabel } from './profile-texts';

const { currentText } = textsOf('account');

interface WebSignInCallbackPageProps extends AccountSecurityParts {
  readonly secureStore: SecureStore;
  readonly callback: URLSearchParams;
}

/** Receives whoever comes back from WeChat's page, and does what they left for. */
export function WebSignInCallbackPage({ secureStore, callback, ...parts }: WebSignInCallbackPageProps) {
  const { showToast } = useMessenger();
  const services = useMemo(() => {
    const security = new AccountSecurity(parts);
    const tell = (text: string) => showToast(text, { tone: 'success', replace: true });
    const provider = () => loginProviderLabel('WECHAT', currentText());
    return {
      ...parts.signIn,
      secureStore,
      account: {
        bound: () => tell(currentText().accountSecurity.providerLinkedNotice({ provider: provider() })),
        async unbindWechat() {
          await security.unbindProvenWechat();
          tell(currentText().accountSecurity.providerUnlinkedNotice({ provider: provider() }));
        },
        async deleteAccount() {
          await security.deleteAccount({ provider: 'WECHAT' });
          tell(currentText().accountSecurity.accountDeleted);
        },
      },
    };
    // oxlint-disable-next-line react/exhaustive-deps -- the same for the whole session
  }, []);
  return <WebOAuthCallbackPage services={services} describe={describe} callback={callback} />;
}

const describe = (error: unknown): string =>
  accountErrorCode(error) === 'IDENTITY_OCCUPIED_ACTIVE' ? currentText().me.weChatLinkedElsewhere : accountErrorText(error);
