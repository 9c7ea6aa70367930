/*
 * Checks how phone numbers, mail addresses, sign-in providers and app versions are put into words,
 * against the real English texts. Raw profiles pass through parseUserProfileResponse before the
 * status functions see them, so a row names only the fields that it is about. The one set of texts
 * is loaded at the top and shared by the tests.
 */
import { expect, test } from 'vitest';
import { readTexts } from '../l10n/texts';
import { displayVersionLabel, versionLabelWithSource } from './app-version';
import {
  accountSummaryLine,
  emailStatusText,
  loginProviderLabel,
  maskEmail,
  maskPhoneNumber,
  phoneStatusText,
} from './profile-texts';
import { parseUserProfileResponse } from './user-profile';

/**
 * Loaded before the tables run; a reworded English text therefore changes the expected strings
 * below.
 */
const text = await readTexts('en', 'account');

// The country code counts as digits: 13 digits that begin with 861 keep 861 and 8000. A value
// without digits gives null, not an empty text.
test.each([
  ['+86 138-0013-8000', '861****8000'],
  ['12345678', '123***678'],
  ['12345', '1***5'],
  ['12', '12'],
  [' - ', null],
])('the phone number "%s" shows as %s', (phone, masked) => expect(maskPhoneNumber(phone)).toBe(masked));

// With two signs or no name before the sign it isn't taken for an address, and it comes back
// unmasked.
test.each([
  [' anna@example.com ', 'an***@example.com'],
  ['jo@example.com', 'j*@example.com'],
  ['j@example.com', '*@example.com'],
  ['a@b@c', 'a@b@c'],
  ['@example.com', '@example.com'],
  ['  ', null],
])('the address "%s" shows as %s', (email, masked) => expect(maskEmail(email)).toBe(masked));

test('a guardian without a phone is known by the e-mail address, and providers by their names', () => {
  const profile = { phone: ' ', email: 'anna@example.com' };
  expect(accountSummaryLine(profile, text)).toBe('Email: an***@example.com');
  expect(accountSummaryLine({ ...profile, email: null }, text)).toBe('No linked phone or email');
  expect(['WECHAT', ' Passkey ', ' '].map((code) => loginProviderLabel(code, text))).toEqual(['WeChat', 'Passkey', 'Unknown']);
});

/**
 * A minute to either side, because the rows read the clock again later, when they run.
 */
const soon = new Date(Date.now() + 60_000).toISOString();
const before = new Date(Date.now() - 60_000).toISOString();

// A missing phoneVerified counts as verified here. A pending number without an expiry still waits,
// while one that ended a minute ago is dropped.
test.each([
  [{}, 'Not linked'],
  [{ phone: '13800138000' }, '138****8000'],
  [{ phone: '13800138000', phoneVerified: false }, '138****8000 (not verified)'],
  [{ phone: '13800138000', pendingPhone: '13900139000' }, '138****8000 (current), 139****9000 (pending)'],
  [
    { phone: '13800138000', pendingPhone: '13900139000', pendingPhoneExpiresAt: soon },
    '138****8000 (current), 139****9000 (pending)',
  ],
  [{ phone: '13800138000', pendingPhone: '13900139000', pendingPhoneExpiresAt: before }, '138****8000'],
  [{ pendingPhone: '13900139000' }, '139****9000 (pending)'],
])('the phone of %o is told as "%s"', (profile, status) =>
  expect(phoneStatusText(parseUserProfileResponse(profile), text, Date.now())).toBe(status),
);

// Unlike an unverified phone number, an unverified address isn't shown at all.
test.each([
  [{ email: 'anna@example.com' }, 'an***@example.com'],
  [{ email: 'anna@example.com', emailVerified: false }, 'Not linked'],
  [{ email: 'anna@example.com', pendingEmail: 'jo@example.com' }, 'an***@example.com (current), j*@example.com (pending)'],
  [{ pendingEmail: 'jo@example.com' }, 'j*@example.com (pending)'],
])('the mail address of %o is told as "%s"', (profile, status) =>
  expect(emailStatusText(parseUserProfileResponse(profile), text)).toBe(status),
);

// The build is left out when it is 0 or repeats the version. A display name wins over both and
// gets a "v" only if it has none.
test.each([
  [{ version: '1.2.3', build: '45' }, 'v1.2.3+45'],
  [{ version: '1.2.3', build: ' 0 ' }, 'v1.2.3'],
  [{ version: '1.2.3', build: '1.2.3' }, 'v1.2.3'],
  [{ version: '', build: '45' }, 'Unknown'],
  [{ version: '1.2.3', build: '45', displayName: ' v2 preview ' }, 'v2 preview'],
  [{ version: '1.2.3', build: '45', displayName: '2.0' }, 'v2.0'],
])('the version %o is told as "%s"', (app, label) => {
  expect(displayVersionLabel(app, text)).toBe(label);
  expect(versionLabelWithSource({ ...app, source: 'a1b2c3' }, text)).toBe(`${label} (a1b2c3)`);
});
