import { useEffect, useState } from 'react';
import type { Api } from '../foundation/api';
import { textsOf } from '../l10n/use-text';
import { Card } from '../ui/card';
import { Icon } from '../ui/icon';
import { LoadView } from '../ui/load-view';
import { PageFrame } from '../ui/page-frame';
import { AccountService } from './account-service';
import { ChangePhone, type ChangePhoneProps } from './change-phone';
import styles from './phone-page.module.css';
import { maskPhoneNumber } from './profile-texts';
import { hasPendingPhoneChange, isPhoneVerified, type UserProfile } from './user-profile';
import { VerifyPhone } from './verify-phone';

const { useText } = textsOf('account');

interface PhonePageProps extends Omit<ChangePhoneProps, 'account' | 'profile'> {
  readonly api: Api;
}

/** The number by which the family is reached: verified once, changed by proving the old one and the new. */
export function PhonePage({ api, ...rest }: PhonePageProps) {
  const { accountSecurity: text } = useText();
  const { userProfile, serviceTime } = rest;
  const [account] = useState(() => new AccountService(api));
  const services = { ...rest, account };
  useEffect(() => void userProfile.profile.load(), [userProfile]);
  return (
    <PageFrame width="narrow" title={text.phoneNumberTitle}>
      <LoadView loader={userProfile.profile} title={text.loadAccountFailed}>
        {(profile) => (
          <>
            <PhoneSummary profile={profile} now={serviceTime()} />
            {isPhoneVerified(profile) ? (
              <ChangePhone {...services} profile={profile} />
            ) : (
              <VerifyPhone {...services} profile={profile} />
            )}
          </>
        )}
      </LoadView>
    </PageFrame>
  );
}

function PhoneSummary({ profile, now }: { readonly profile: UserProfile; readonly now: number }) {
  const { accountSecurity: text, me } = useText();
  const verified = isPhoneVerified(profile);
  const phone = maskPhoneNumber(profile.phone);
  const pending = maskPhoneNumber(profile.pendingPhone);
  return (
    <Card tone="teal" className={styles.summary}>
      <Icon name="phone" size={32} />
      <h2>{text.phoneNumber}</h2>
      <p className={styles.number}>{verified && phone ? text.currentNumber({ phone }) : text.noVerifiedPhone}</p>
      {pending && (
        <p className={styles.number}>
          {hasPendingPhoneChange(profile, now)
            ? text.pendingNumber({ phone: pending })
            : text.pendingNumberExpired({ phone: pending })}
        </p>
      )}
      <p>{verified ? me.verifiedPhoneNote : me.verifyPhoneNote}</p>
    </Card>
  );
}
