/*
 * Turns the phone fields of an account into the contact details that answers carry. The list of
 * security contacts is built from the flat form, so both tell the same story.
 */
import type { Account } from '../server/sessions';
import { hasSmsSignIn, maskedPhone } from './accounts';

/** What answers about an account say of its phone and mail address. Apps take them whole: nothing may be missing. */
export function contactsOf({ phone, unprovenPhone, phoneChange }: Account) {
  // A change that has no new number yet counts as none, so its expiry and id stay null as well.
  const pending = phoneChange?.phone ? phoneChange : null;
  return {
    phone: phone ?? unprovenPhone ?? null,
    phoneVerified: phone !== null,
    pendingPhone: pending?.phone ?? null,
    pendingPhoneExpiresAt: pending?.expiresAt ?? null,
    phoneChangeRequestId: pending?.requestId ?? null,
    email: null,
    pendingEmail: null,
    emailVerified: false,
  };
}

export function securityContactsOf(account: Account) {
  const { phone, phoneVerified, pendingPhone } = contactsOf(account);
  // Null stays null, so an account without a phone gets no mask.
  const masked = (number: string | null) => number && maskedPhone(number);
  return [
    {
      type: 'PHONE',
      value: phone,
      maskedValue: masked(phone),
      pendingValue: pendingPhone,
      maskedPendingValue: masked(pendingPhone),
      status: phoneVerified ? 'VERIFIED' : phone === null ? 'UNBOUND' : 'UNVERIFIED',
      verified: phoneVerified,
      canLogin: phoneVerified && hasSmsSignIn(account),
      canRecover: phoneVerified,
      firstBindOnly: false,
      changeSupported: true,
    },
  ];
}
