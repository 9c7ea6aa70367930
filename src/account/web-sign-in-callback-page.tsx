import { useMemo } from 'react';
import { WebOAuthCallbackPage } from '../auth/web-oauth-callback-page';
import { textsOf } from '../l10n/use-text';
import type { SecureStore } from '../platform/secure-store';
import { useMessenger } from '../ui/messenger-view';
import { accountErrorCode, accountErrorText } from './account-errors';
import { AccountSecurity, type AccountSecurityParts } from './account-security';
import { deletedText, linkedText, unlinkedText } from './security-notices';

const { currentText } = textsOf('account');

interface WebSignInCallbackPageProps extends AccountSecurityParts {
  readonly secureStore: SecureStore;
  readonly callback: URLSearchParams;
}

/** Receives a user who comes back from WeChat's page, and completes what they left for. */
export function WebSignInCallbackPage({ secureStore, callback, ...parts }: WebSignInCallbackPageProps) {
  const { showSnackMessage, showToast } = useMessenger();
  const services = useMemo(() => {
    const security = new AccountSecurity(parts);
    const tell = (text: string) => showSnackMessage(text, { tone: 'success', replace: true });
    const loadAccount = async () => {
      await security.overview.load();
      return security.overview.state.get().content;
    };
    return {
      ...parts.signIn,
      secureStore,
      account: {
        bound: () => void loadAccount().then((account) => tell(linkedText('WECHAT', account, currentText()))),
        async unbindWechat() {
          await security.unbindProvenWechat();
          tell(unlinkedText('WECHAT', await loadAccount(), currentText()));
        },
        async deleteAccount() {
          const account = await loadAccount();
          await security.deleteAccount({ provider: 'WECHAT' });
          showToast(deletedText(account, currentText()), { tone: 'success', replace: true });
        },
      },
    };
    // oxlint-disable-next-line react/exhaustive-deps -- the same for the whole session
  }, []);
  return <WebOAuthCallbackPage services={services} describe={describe} callback={callback} />;
}

const describe = (error: unknown): string =>
  accountErrorCode(error) === 'IDENTITY_OCCUPIED_ACTIVE' ? currentText().me.weChatLinkedElsewhere : accountErrorText(error);
