import type { Texts } from '../l10n/texts';
import { providerCode, type AccountOverview, type SecurityContact } from './account-records';
import { maskPhoneNumber } from './profile-texts';
import { isExpired } from './user-profile';

const phoneContactOf = ({ securityContacts }: AccountOverview): SecurityContact | undefined =>
  securityContacts.find(({ type }) => providerCode(type) === 'PHONE');

/** Services that tell no contacts tell the number alone. */
export function hasVerifiedPhone(account: AccountOverview): boolean {
  const contact = phoneContactOf(account);
  return contact ? contact.verified && Boolean(contact.value) : account.phoneVerified && Boolean(account.phone);
}

/** "138****8000", of the number that proves who holds the account. */
export function maskedPhoneOf(account: AccountOverview): string | null {
  const contact = phoneContactOf(account);
  return contact?.maskedValue || maskPhoneNumber(contact?.value ?? null) || maskPhoneNumber(account.phone);
}

/** What the number is good for, and whether another waits to take its place. */
export function phoneContactText(
  account: AccountOverview,
  smsSignIn: boolean,
  { accountSecurity: text }: Texts<'account'>,
  now: number,
): string {
  const contact = phoneContactOf(account);
  const phone = maskedPhoneOf(account) ?? text.phoneNumber;
  const expired = isExpired(account.pendingPhoneExpiresAt, now);
  if (hasVerifiedPhone(account)) {
    const pending = contact?.maskedPendingValue || maskPhoneNumber(contact?.pendingValue ?? null);
    const suffix = [
      contact?.pendingValue && pending && !expired ? text.pendingSuffix({ pending }) : '',
      contact?.firstBindOnly && !contact.changeSupported ? text.cannotChangeSuffix : '',
    ].join('');
    const { canLogin, canRecover } = contact ?? { canLogin: smsSignIn, canRecover: true };
    if (canLogin) return (canRecover ? text.phoneForSignInAndRecovery : text.phoneForSignIn)({ phone, suffix });
    return (canRecover ? text.phoneForRecovery : text.phoneVerifiedOnly)({ phone, suffix });
  }
  const pending = maskPhoneNumber(account.pendingPhone);
  if (!contact && pending && !expired) return text.contactPending({ pending });
  const known = contact ? contact.value : account.phone;
  return known ? text.contactNotVerified({ phone }) : text.notLinked;
}
