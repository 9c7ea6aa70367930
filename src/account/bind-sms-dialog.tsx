import { textsOf } from '../l10n/use-text';
import type { DialogFrame } from '../ui/dialog-place';
import { useMessenger } from '../ui/messenger-view';
import type { AccountSecurity } from './account-security';
import { CodeDialog } from './code-dialog';

const { useText } = textsOf('account');

/** Lets the verified number sign in again. */
export function BindSmsDialog({ security, ...frame }: DialogFrame & { readonly security: AccountSecurity }) {
  const { accountSecurity: text } = useText();
  const { showSnackMessage } = useMessenger();
  return (
    <CodeDialog
      {...frame}
      title={text.turnOnSms}
      text={text.turnOnSmsNote}
      submitLabel={text.turnOn}
      entry={{ request: () => security.account.requestBindSmsCode() }}
      onCode={async (code) => {
        await security.bindPhone(code);
        showSnackMessage(text.smsTurnedOn, { tone: 'success' });
      }}
    />
  );
}
