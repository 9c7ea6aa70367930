/*
 * Checks how raw answers of the service become records, and how the phone number in them is told.
 * The first test sends lists of identities through accountIdentities. The table sends each raw
 * account through accountOverview and on to phoneContactText, so a row fails when either of the
 * two changes.
 */
import { expect, test } from 'vitest';
import { readTexts } from '../l10n/texts';
import { accountIdentities, accountOverview } from './account-records';
import { phoneContactText } from './phone-contact';

const text = await readTexts('en', 'account');

test('only ways that can be used are shown, and several WeChat accounts are one', () => {
  // Ids are numbers and the provider is in mixed letters, as opposed to the text ids and capitals
  // expected below.
  const wechat = (id: number, lastVerifiedAt: string | null, more = {}) => ({ id, provider: 'WeChat', lastVerifiedAt, ...more });
  // The first was never verified and the second is newer than the third, so neither the first nor
  // the last in the list is the right choice.
  const [first, ...others] = [wechat(1, null), wechat(2, '2026-02-01T00:00:00Z'), wechat(3, '2026-01-01T00:00:00Z')];
  const sms = { id: 4, provider: 'SMS' };
  const gone = { id: 5, provider: 'QQ', status: 'unbound' };
  const shown = (identities: unknown) =>
    accountIdentities(identities).map(({ id, provider, primary }) => [id, provider, primary]);
  // Number 2 was verified last and takes the place of number 1, ahead of SMS. QQ is dropped
  // because it is unbound, while those without a status count as active.
  expect(shown([first, sms, gone, ...others])).toEqual([
    ['2', 'WECHAT', false],
    ['4', 'SMS', false],
  ]);
  // The primary one wins over the newest, though it was never verified itself.
  expect(shown([first, wechat(6, null, { primary: true }), ...others])).toEqual([['6', 'WECHAT', true]]);
  expect(accountIdentities([first, ...others])[0]?.lastVerifiedAt).toBe(Date.parse('2026-02-01T00:00:00Z'));
  // A wrong type is not a missing value: 7 fails the whole list instead of becoming the empty
  // provider.
  expect(() => accountIdentities([{ provider: 7 }])).toThrow('expected text');
});

const phone = '13800138000';
/**
 * A verified number, unless the row says otherwise: what it passes is spread last and replaces
 * these values.
 */
const contact = (more: object) => ({ securityContacts: [{ type: 'phone', value: phone, verified: true, ...more }] });

// Numbers keep their first three and last four digits. A time in 2020 has run out for any clock
// that is right, so the waiting number disappears. Rows without securityContacts test the fields
// "phone" and "pendingPhone" of the account itself.
test.each([
  ['for everything', contact({ canLogin: true, canRecover: true }), '138****8000 (verified, for SMS sign-in and recovery)'],
  ['for recovery', contact({ canRecover: true }), '138****8000 (verified, for SMS recovery; SMS sign-in is off)'],
  [
    'while another waits',
    contact({ canLogin: true, pendingValue: '13900139000', firstBindOnly: true }),
    "138****8000 (verified, for SMS sign-in; 139****9000 awaiting verification; changing it isn't supported yet)",
  ],
  [
    'when the other took too long',
    { ...contact({ canLogin: true, pendingValue: '13900139000' }), pendingPhoneExpiresAt: '2020-01-01T00:00:00Z' },
    '138****8000 (verified, for SMS sign-in)',
  ],
  ['before it is verified', contact({ verified: false }), '138****8000 (not verified)'],
  ['when there is none', contact({ value: null }), 'Not linked'],
  [
    'of a service without contacts',
    { phone, phoneVerified: true },
    '138****8000 (verified, for SMS recovery; SMS sign-in is off)',
  ],
  ['of such a service, before it is verified', { phone }, '138****8000 (not verified)'],
  ['that is on its way', { pendingPhone: phone }, '138****8000 (pending)'],
  ['whose time has run out', { pendingPhone: phone, pendingPhoneExpiresAt: '2020-01-01T00:00:00Z' }, 'Not linked'],
])('the number %s is told as it is', (_, account, told) =>
  expect(phoneContactText(accountOverview(account), false, text, Date.now())).toBe(told),
);
