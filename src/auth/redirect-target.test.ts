import { expect, test } from 'vitest';
import { safeRedirectTarget } from './redirect-target';

test.each(['//host', '/\\host', '/\t/host', 'me', 'javascript:alert(1)', '/login', '/auth/callback/done', '/a%zz', ' '])(
  'no user is sent to %j after a sign-in',
  (value) => expect(safeRedirectTarget(value)).toBeNull(),
);
