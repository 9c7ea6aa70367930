import { expect, test } from 'vitest';
import { ApiError } from '../foundation/api';
import { testApi } from '../foundation/test-api';
import { UserProfileApi } from './user-profile';

test('a profile stays while the service is gone, and no answer brings it back after a sign-out', async () => {
  let answer = async (): Promise<unknown> => ({ username: 'Anna', phone: null });
  const userProfile = new UserProfileApi(testApi(() => answer()));
  await userProfile.loadUserProfile();
  answer = () => Promise.reject(new ApiError('connectionError'));
  await userProfile.loadUserProfile();
  expect(userProfile.state.get()).toMatchObject({ profile: { username: 'Anna' }, failure: { kind: 'connectionError' } });

  answer = async () => ({ username: 'Anna' });
  const late = userProfile.loadUserProfile();
  userProfile.forget();
  await late;
  expect(userProfile.state.get()).toEqual({ profile: null, failure: null });
});
