import { useState } from 'react';
import { PhoneField } from '../auth/phone-field';
import { phoneDigits } from '../auth/phone-number';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import { CodeEntry, isSmsCodeFormat, requestCode, type SentCode } from './code-entry';
import { settle } from './lost-answers';
import { isMainlandMobileNumber } from './phone-change';
import type { PhoneServices } from './phone-page';
import styles from './phone-page.module.css';
import { maskPhoneNumber } from './profile-texts';
import { useSending } from './use-sending';
import { isPhoneVerified, type UserProfile } from './user-profile';

const { useText } = textsOf('account');

/** Takes a first number, once its owner has entered the code that was sent to it. */
export function VerifyPhone({ account, userProfile, profile }: PhoneServices & { readonly profile: UserProfile }) {
  const { accountSecurity: text } = useText();
  const pages = usePages();
  const { showToast } = useMessenger();
  const [phone, setPhone] = useState(() => phoneDigits(profile.phone ?? ''));
  const [sent, setSent] = useState<(SentCode & { readonly to: string }) | null>(null);
  const [code, setCode] = useState('');
  const sending = useSending();
  const verifying = useSending();
  const ready = isMainlandMobileNumber(phone);
  const request = async () => userProfile.show(await account.sendPhoneVerifyCode(phone));

  async function send(): Promise<void> {
    await sending.send(async () => setSent({ to: phone, ...(await requestCode(request)) }));
  }

  async function verify(): Promise<void> {
    const verified = await verifying.send(async () => {
      userProfile.show(
        await settle(
          () => account.verifyPhoneCode(code),
          () => userProfile.profileIf(isPhoneVerified),
          { once: true },
        ),
      );
    });
    if (!verified) return;
    showToast(text.phoneVerified, { tone: 'success' });
    pages.close();
  }

  return (
    <Card>
      <form
        className={styles.step}
        onSubmit={(event) => {
          event.preventDefault();
          if (sent?.to === phone && isSmsCodeFormat(code)) void verify();
          else if (ready) void send();
        }}
      >
        <PhoneField phone={phone} error={sending.failure} readOnly={sending.busy || verifying.busy} onChange={setPhone} />
        {sent?.to === phone ? (
          <>
            <CodeEntry
              request={request}
              sent={sent}
              sentTo={text.codeSentTo({ phone: maskPhoneNumber(phone) ?? phone })}
              value={code}
              onChange={setCode}
              error={verifying.failure}
            />
            <Button type="submit" wide busy={verifying.busy} disabled={!isSmsCodeFormat(code)}>
              {text.verifyPhoneNumber}
            </Button>
          </>
        ) : (
          <Button wide busy={sending.busy} disabled={!ready} onClick={() => void send()}>
            {text.sendCode}
          </Button>
        )}
      </form>
    </Card>
  );
}
