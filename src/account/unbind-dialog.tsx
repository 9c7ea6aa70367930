import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import type { DialogFrame } from '../ui/dialog-place';
import type { Sending } from '../ui/use-sending';
import { isSms, type AccountIdentity, type AccountOverview } from './account-records';
import type { AccountSecurity } from './account-security';
import { CodeDialog } from './code-dialog';
import { FormDialog } from './form-dialog';
import { isPhrase, PhraseField } from './phrase-field';
import { loginProviderLabel } from './profile-texts';
import { unlinkedText } from './security-notices';
import { useSending } from './use-sending';

const { useText } = textsOf('account');

interface UnbindDialogProps extends DialogFrame {
  readonly security: AccountSecurity;
  readonly account: AccountOverview | null;
  readonly identity: AccountIdentity;
  /** Of the page: it goes on when the dialog has closed. */
  readonly sending: Sending;
  readonly tellDone: (done: string) => void;
}

/** Takes away a way to sign in. */
export function UnbindDialog({ identity, ...rest }: UnbindDialogProps) {
  return isSms(identity) ? <TurnOffSmsDialog {...rest} identity={identity} /> : <UnlinkDialog {...rest} identity={identity} />;
}

function UnlinkDialog({ security, account, identity, sending, tellDone, ...frame }: UnbindDialogProps) {
  const text = useText();
  const { accountSecurity } = text;
  const [phrase, setPhrase] = useState('');
  const provider = loginProviderLabel(identity.provider, text);
  return (
    <FormDialog
      {...frame}
      title={accountSecurity.unlinkProvider({ provider })}
      text={accountSecurity.unlinkNote({ provider })}
      submitLabel={accountSecurity.confirmUnlink}
      destructive
      ready={isPhrase(phrase, accountSecurity.unlinkPhrase)}
      sending={useSending()}
      onSubmit={async () => {
        // The provider verifies the guardian in an app of its own. The page waits for that; the dialog closes.
        void sending.send(async () => {
          await security.unbind(identity, '');
          tellDone(unlinkedText(provider, account, text));
        });
      }}
    >
      <PhraseField phrase={accountSecurity.unlinkPhrase} value={phrase} onChange={setPhrase} />
    </FormDialog>
  );
}

function TurnOffSmsDialog({ security, identity, account: _, sending: __, tellDone, ...frame }: UnbindDialogProps) {
  const { accountSecurity: text } = useText();
  const [phrase, setPhrase] = useState('');
  return (
    <CodeDialog
      {...frame}
      title={text.turnOffSms}
      text={text.turnOffSmsNote}
      submitLabel={text.confirmTurnOff}
      destructive
      ready={isPhrase(phrase, text.turnOffPhrase)}
      entry={{ request: () => security.account.requestUnbindSmsCode(identity.id), length: 4 }}
      onCode={async (code) => {
        await security.unbind(identity, code);
        tellDone(text.smsTurnedOff);
      }}
    >
      <PhraseField phrase={text.turnOffPhrase} value={phrase} onChange={setPhrase} />
    </CodeDialog>
  );
}
