import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { useDialogPlace, type DialogFrame } from '../ui/dialog-place';
import { Failure } from '../ui/failure';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import type { Sending } from '../ui/use-sending';
import { accountErrorCode, accountErrorText } from './account-errors';
import type { AccountOverview } from './account-records';
import { AccountSection } from './account-section';
import type { AccountSecurity } from './account-security';
import { CodeDialog } from './code-dialog';
import styles from './delete-account-card.module.css';
import { FormDialog } from './form-dialog';
import { hasVerifiedPhone, maskedPhoneOf } from './phone-contact';
import { isPhrase, PhraseField } from './phrase-field';
import { deletedText } from './security-notices';
import { useSending } from './use-sending';

const { useText } = textsOf('account');

interface DeleteAccountCardProps {
  readonly security: AccountSecurity;
  readonly account: AccountOverview;
  readonly sending: Sending;
  readonly busy: boolean;
}

/** The end of the account: first what that means, then the proof that it is one's own. */
export function DeleteAccountCard({ security, account, sending, busy }: DeleteAccountCardProps) {
  const texts = useText();
  const { accountSecurity: text, me } = texts;
  const [dialog, show] = useDialogPlace();
  const { showToast } = useMessenger();
  const pages = usePages();

  // The next user begins with the books, not here.
  const leave = () => {
    pages.go('login');
    showToast(deletedText(account, texts), { tone: 'success', replace: true });
  };

  const prove = async () => {
    // The number may have changed on another device since this page was opened.
    const current = await security.account.fetchAccountOverview();
    // A guardian who has left the page has thought better of it.
    if (pages.closed.aborted) return;
    const proveByPhone = () =>
      show((frame) => <SmsProofDialog {...frame} security={security} phone={maskedPhoneOf(current)} onDeleted={leave} />);
    const proof = security.deletionProof(current);
    if (proof === 'SMS') return proveByPhone();
    try {
      await security.deleteWithProvider(proof);
      leave();
    } catch (error) {
      // The service may take no way in that is newer than the phone.
      if (accountErrorCode(error) !== 'ACCOUNT_DELETION_REAUTH_FAILED' || !hasVerifiedPhone(current)) throw error;
      proveByPhone();
    }
  };

  // The dialog says the rest.
  const [note] = me.deleteAccountNote.split('\n\n');
  return (
    <AccountSection title={text.dangerZone}>
      <Card className={styles.card}>
        <p>{note}</p>
        <Button
          kind="outlined"
          tone="danger"
          busy={sending.busy}
          disabled={busy && !sending.busy}
          data-testid="account-security.delete-button"
          onClick={() => show((frame) => <ConfirmDeletionDialog {...frame} onConfirmed={() => void sending.send(prove)} />)}
        >
          {text.deleteAccount}
        </Button>
        <Failure>{sending.failure}</Failure>
      </Card>
      {dialog}
    </AccountSection>
  );
}

function ConfirmDeletionDialog({ onConfirmed, ...frame }: DialogFrame & { readonly onConfirmed: () => void }) {
  const { accountSecurity: text, me } = useText();
  const [phrase, setPhrase] = useState('');
  return (
    <FormDialog
      {...frame}
      title={text.deleteAccount}
      text={me.deleteAccountNote}
      submitLabel={text.confirmDelete}
      destructive
      ready={isPhrase(phrase, text.deletePhrase)}
      sending={useSending()}
      submitTestId="account-security.delete.confirm"
      onSubmit={async () => onConfirmed()}
    >
      <PhraseField
        phrase={text.deletePhrase}
        value={phrase}
        onChange={setPhrase}
        testId="account-security.delete.confirm-input"
      />
    </FormDialog>
  );
}

interface SmsProofDialogProps extends DialogFrame {
  readonly security: AccountSecurity;
  readonly phone: string | null;
  readonly onDeleted: () => void;
}

function SmsProofDialog({ security, phone, onDeleted, ...frame }: SmsProofDialogProps) {
  const { accountSecurity: text } = useText();
  return (
    <CodeDialog
      {...frame}
      title={text.verifyItsYou}
      text={phone ? text.verifyPhone({ phone }) : text.verifyPhoneBeforeDeleting}
      submitLabel={text.confirmDelete}
      destructive
      submitTestId="account-security.delete.reauth.confirm"
      entry={{
        request: () => security.account.requestDeletionSmsCode(),
        fieldTestId: 'account-security.delete.reauth.sms-code',
        buttonTestId: 'account-security.delete.reauth.send-code',
      }}
      // The usual words are about the other ways to prove it.
      describe={(error) =>
        accountErrorCode(error) === 'ACCOUNT_DELETION_REAUTH_FAILED' ? text.codeWrong : accountErrorText(error)
      }
      onCode={async (phoneCode) => {
        await security.deleteAccount({ provider: 'SMS', phoneCode });
        onDeleted();
      }}
    />
  );
}
