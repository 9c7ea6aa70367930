import { expect, test } from 'vitest';
import { safeRedirectTarget } from '../auth/redirect-target';
import { followRedirects } from './redirects';

const member = { signedIn: true, region: 'CN', statistics: true, support: true };
const guest = { ...member, signedIn: false };

test.each([
  // A guest reads the public pages and otherwise signs in first, with the way back remembered.
  [guest, '/terms', '/terms'],
  [guest, '/legal', '/login?redirect=%2Flegal'],
  [guest, '/learn/abc?page=3', '/login?redirect=%2Flearn%2Fabc%3Fpage%3D3'],
  [{ ...guest, region: 'GLOBAL' }, '/login/sms?redirect=%2Fme', '/login'],
  // Whoever has signed in leaves the sign-in pages for the remembered place.
  [member, '/login?redirect=%20%2Fme%20', '/me'],
  [member, '/login/sms?redirect=%2Flearn%2Fabc%3Fsection%3Dgrammar', '/learn/abc?section=grammar'],
  [member, '/login?redirect=https%3A%2F%2Felsewhere.example%2F', '/'],
  [member, '/loginx', '/loginx'],
  // Closed doors.
  [{ ...member, statistics: false }, '/statistics', '/wordbook'],
  [{ ...member, support: false }, '/support/chat', '/me'],
  [{ ...member, region: 'GLOBAL' }, '/me/phone', '/me/account-security'],
  [member, '/me/notifications/detail?notificationId=0', '/me/notifications'],
  [member, '/me/notifications/detail?notificationId=12', '/me/notifications/detail?notificationId=12'],
])('%o asks for %s and gets %s', (doors, asked, given) => {
  expect(followRedirects(asked, undefined, doors)).toBe(given);
});

test.each(['//host', '/\\host', '/\t/host', 'me', 'javascript:alert(1)', '/login', '/auth/callback/done', '/a%zz', ' '])(
  'nobody is sent to %j after a sign-in',
  (value) => expect(safeRedirectTarget(value)).toBeNull(),
);
