import { expect, test } from 'vitest';
import { readTexts } from '../l10n/texts';
import { displayVersionLabel, versionLabelWithSource } from './app-version';
import { accountSummaryLine, loginProviderLabel, maskEmail, maskPhoneNumber } from './profile-texts';

const text = await readTexts('en', 'account');

test.each([
  ['+86 138-0013-8000', '861****8000'],
  ['12345678', '123***678'],
  ['12345', '1***5'],
  ['12', '12'],
  [' - ', null],
])('the phone number "%s" shows as %s', (phone, masked) => expect(maskPhoneNumber(phone)).toBe(masked));

test.each([
  [' anna@example.com ', 'an***@example.com'],
  ['jo@example.com', 'j*@example.com'],
  ['j@example.com', '*@example.com'],
  ['a@b@c', 'a@b@c'],
  ['@example.com', '@example.com'],
  ['  ', null],
])('the address "%s" shows as %s', (email, masked) => expect(maskEmail(email)).toBe(masked));

test('a guardian without a phone is known by the e-mail address, and providers by their names', () => {
  const profile = { username: null, phone: ' ', email: 'anna@example.com', currentLoginProvider: null, avatarUrl: null };
  expect(accountSummaryLine(profile, text)).toBe('Email: an***@example.com');
  expect(accountSummaryLine({ ...profile, email: null }, text)).toBe('No linked phone or email');
  expect(['WECHAT', ' Passkey ', ' '].map((code) => loginProviderLabel(code, text))).toEqual(['WeChat', 'Passkey', 'Unknown']);
});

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
