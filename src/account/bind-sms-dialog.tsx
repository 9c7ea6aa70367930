import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import type { DialogFrame } from '../ui/dialog-place';
import { useMessenger } from '../ui/messenger-view';
import type { AccountSecurity } from './account-security';
import { CodeEntry, isSmsCodeFormat } from './code-entry';
import { FormDialog } from './form-dialog';

const { useText } = textsOf('account');

/** Lets the verified number sign in again. */
export function BindSmsDialog({ security, ...frame }: DialogFrame & { readonly security: AccountSecurity }) {
  const { accountSecurity: text } = useText();
  const { showSnackMessage } = useMessenger();
  const [code, setCode] = useState('');
  return (
    <FormDialog
      {...frame}
      title={text.turnOnSms}
      text={text.turnOnSmsNote}
      submitLabel={text.turnOn}
      ready={isSmsCodeFormat(code)}
      onSubmit={async () => {
        await security.bindPhone(code);
        showSnackMessage(text.smsTurnedOn, { tone: 'success' });
      }}
    >
      <CodeEntry request={() => security.account.requestBindSmsCode()} sentTo={text.codeSent} value={code} onChange={setCode} />
    </FormDialog>
  );
}
