import { expect, test, vi } from 'vitest';
import type { SignInServices } from '../auth/sign-in-services';
import { testCore } from '../foundation/test-core';
import { AccountSecurity } from './account-security';

test('a deleted account is removed from the device, also when only the end of the session tells of the deletion', async () => {
  const { core, leave } = testCore({
    'POST /api/user/account/deletion': () => Promise.reject(new Error('The answer got lost')),
    'GET /api/user/account': () => {
      leave();
      return Response.json({ errorCode: 'TOKEN_EXPIRED' }, { status: 401 });
    },
  });
  const forgetAccount = vi.fn(async () => undefined);
  const security = new AccountSecurity({
    ...core,
    signIn: { region: 'CN', api: core.api } as Partial<SignInServices> as SignInServices,
    forgetAccount,
  });
  await security.deleteAccount({ provider: 'SMS', phoneCode: '1234' });
  expect(forgetAccount).toHaveBeenCalledOnce();
});
