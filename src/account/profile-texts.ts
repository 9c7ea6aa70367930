/*
 * Turns the values of a user's profile into short texts, with phone numbers and mail addresses
 * masked. The masking functions give null when there is nothing to show, and the summary and
 * status functions use that null to fall back to another text. Whether a contact is verified or a
 * change is still pending is decided by the helpers from user-profile. Nothing is kept between
 * calls: texts and the current time come in as arguments.
 */
import { digitsOf } from '../base/digits';
import type { Texts } from '../l10n/texts';
import { hasPendingPhoneChange, isEmailVerified, isPhoneVerified, type UserProfile } from './user-profile';

/**
 * Blank text becomes null, so that callers can fall back with ?? alone.
 */
const trimmed = (text: string | null) => text?.trim() || null;

/** "138****8000". Blanks, hyphens and brackets don't count. */
export function maskPhoneNumber(phone: string | null): string | null {
  const digits = digitsOf(phone ?? '');
  // The number of asterisks is fixed and doesn't tell how many digits are hidden: 11 digits hide
  // four, 13 hide six.
  if (digits.length >= 11) return `${digits.slice(0, 3)}****${digits.slice(-4)}`;
  if (digits.length >= 7) return `${digits.slice(0, 3)}***${digits.slice(-3)}`;
  // One or two digits are shown whole, since a first and a last one would hide nothing; no digits
  // give null.
  return digits.length >= 3 ? `${digits.slice(0, 1)}***${digits.slice(-1)}` : digits || null;
}

/** "an***@example.com". What isn't an address stays as it is. */
export function maskEmail(email: string | null): string | null {
  const address = trimmed(email);
  // Without a match both parts default to an empty text, and the next line returns the trimmed
  // input, or null.
  const [, name = '', domain = ''] = /^([^@]+)@([^@]+)$/.exec(address ?? '') ?? [];
  if (!name) return address;
  // "anna" becomes "an***", "jo" becomes "j*" and "j" becomes "*", so at least one letter is
  // hidden.
  const hidden = name.length > 2 ? `${name.slice(0, 2)}***` : `${name.slice(0, -1)}*`;
  return `${hidden}@${domain}`;
}

/** The name by which users know a way to sign in. */
export function loginProviderLabel(provider: string | null, { profileFormatters: text }: Texts<'account'>): string {
  const code = trimmed(provider);
  if (!code) return text.unknown;
  const names: Readonly<Record<string, string>> = {
    gitee: 'Gitee',
    github: 'GitHub',
    wechat: text.weChat,
    douyin: text.douyin,
    qq: 'QQ',
    weibo: text.weibo,
    apple: 'Apple',
    google: 'Google',
    huawei: text.huawei,
    sms: text.smsSignIn,
    phone: text.smsSignIn,
  };
  // "WECHAT" finds its entry by lower case; a code that isn't listed keeps its own spelling.
  return names[code.toLowerCase()] ?? code;
}

/** By which phone number or address the guardian knows the account. */
export function accountSummaryLine(
  { phone, email }: Pick<UserProfile, 'phone' | 'email'>,
  { profileFormatters: text }: Texts<'account'>,
): string {
  const number = maskPhoneNumber(phone);
  if (number) return text.labelAndValue({ label: text.phone, value: number });
  const address = maskEmail(email);
  return address ? text.labelAndValue({ label: text.email, value: address }) : text.noLinkedContact;
}

export function profileDisplayName(profile: Pick<UserProfile, 'username'> | null, { accountSecurity }: Texts<'account'>): string {
  return trimmed(profile?.username ?? null) ?? accountSecurity.defaultName;
}

/** Which number is used, and which one waits to take its place. */
export function phoneStatusText(profile: UserProfile, { accountSecurity: text }: Texts<'account'>, now: number): string {
  const phone = maskPhoneNumber(profile.phone);
  const verified = isPhoneVerified(profile);
  // Asked first, because a waiting number changes the text whether or not the current one is
  // verified.
  if (hasPendingPhoneChange(profile, now)) {
    const pending = maskPhoneNumber(profile.pendingPhone) ?? text.newPhoneNumber;
    return verified
      ? text.contactCurrentAndPending({ phone: phone ?? text.phoneNumber, pending })
      : text.contactPending({ pending });
  }
  if (verified) return phone ?? text.verified;
  return trimmed(profile.phone) ? text.contactNotVerified({ phone: phone ?? profile.phone ?? '' }) : text.notLinked;
}

/** An address that isn't verified counts as none. */
export function emailStatusText(profile: UserProfile, { accountSecurity: text }: Texts<'account'>): string {
  const verified = isEmailVerified(profile);
  const email = maskEmail(profile.email);
  const pending = maskEmail(profile.pendingEmail);
  // The text's parameter is called phone but serves addresses too. A current address that isn't
  // verified is left out.
  if (pending)
    return verified && email ? text.contactCurrentAndPending({ phone: email, pending }) : text.contactPending({ pending });
  return verified && email ? email : text.notLinked;
}
