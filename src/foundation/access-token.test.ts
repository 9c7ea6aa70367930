import { expect, test } from 'vitest';
import { base64Url } from '../base/bytes';
import { readJwtExpiry } from './access-token';

const tokenOf = (claims: unknown) => `header.${base64Url(new TextEncoder().encode(JSON.stringify(claims)))}.seal`;

test.each([
  [tokenOf({ exp: 1_700_000_000, name: 'Zoë?>' }), 1_700_000_000_000],
  [tokenOf({ exp: '1700000000' }), 1_700_000_000_000],
  [tokenOf({ exp: 9_999_999_999 }), 9_999_999_999_000],
  [tokenOf({ exp: 10_000_000_000 }), 10_000_000_000],
  [tokenOf({ exp: 'soon' }), null],
  [tokenOf([1]), null],
  ['an opaque token', null],
  ['a.b%.c', null],
])('the token %s ends at %s', (token, end) => {
  expect(readJwtExpiry(token)).toBe(end);
});
