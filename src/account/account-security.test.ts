import { expect, test, vi } from 'vitest';
import type { SignInServices } from '../auth/sign-in-services';
import { testCore } from '../foundation/test-core';
import { accountIdentities } from './account-records';
import { AccountSecurity } from './account-security';

const signInWith = ({ api }: Pick<SignInServices, 'api'>) => ({ region: 'CN', api }) as Partial<SignInServices> as SignInServices;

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
    signIn: signInWith(core),
    forgetAccount,
  });
  await security.deleteAccount({ provider: 'SMS', phoneCode: '1234' });
  expect(forgetAccount).toHaveBeenCalledOnce();
});

test('a way in that another device has removed goes from the list with the first change that it refuses', async () => {
  const { core } = testCore({
    'POST /api/user/account/identities/7/primary': () => Response.json({ errorCode: 'IDENTITY_NOT_FOUND' }, { status: 404 }),
    'GET /api/user/account/identities': () => [{ id: 8, provider: 'SMS' }],
  });
  const security = new AccountSecurity({ ...core, signIn: signInWith(core), forgetAccount: async () => undefined });
  const [gone] = accountIdentities([{ id: 7, provider: 'WECHAT' }]);
  if (gone) await expect(security.makePrimary(gone)).rejects.toMatchObject({ status: 404 });
  expect(security.identities.state.get().content).toMatchObject([{ id: '8' }]);
});
