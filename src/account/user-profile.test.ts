import { expect, test } from 'vitest';
import { scriptedApi } from '../foundation/scripted-service';
import { UserProfileApi } from './user-profile';

test('a profile stays while the service is gone, and no answer brings it back after a sign-out', async () => {
  let answer = async (): Promise<unknown> => ({ username: 'Anna', phone: null });
  const userProfile = new UserProfileApi(scriptedApi({ '*': () => answer() }).api);
  await userProfile.profile.load();
  answer = () => Promise.reject(new Error('offline'));
  await userProfile.profile.load();
  expect(userProfile.profile.state.get()).toMatchObject({ content: { username: 'Anna' }, failure: { kind: 'connectionError' } });

  answer = async () => ({ username: 'Anna' });
  const late = userProfile.profile.load();
  userProfile.profile.clear();
  await late;
  expect(userProfile.profile.state.get()).toEqual({ content: null, failure: null, loading: false });
});

test.each([
  ['kept, although the answer got lost', 'Ben', true],
  ['told as failed when the service never took it', 'Anna', false],
])('a new name is %s', async (_, kept, told) => {
  const { api, answers } = scriptedApi({
    'GET /api/user/profile': () => ({ username: 'Anna' }),
    'PUT /api/user/profile': () => Promise.reject(new Error('offline')),
  });
  const userProfile = new UserProfileApi(api);
  await userProfile.profile.load();
  answers['GET /api/user/profile'] = () => ({ username: kept });
  const change = userProfile.updateUsername('Ben').then(
    () => true,
    () => false,
  );
  expect(await change).toBe(told);
  expect(userProfile.profile.state.get().content?.username).toBe(kept);
});

test.each([
  ['is told as failed when only the signature of the old one has changed', 'old', 'old', false],
  ['is told as failed when only another device has changed it', 'other', 'other', false],
  ['is kept, although the answer got lost', 'old', 'new', true],
])('a picture that was sent %s', async (_, meanwhile, after, kept) => {
  let picture = 'old';
  let signature = 0;
  const { api } = scriptedApi({
    'GET /api/user/profile': () => ({ avatarUrl: `/${picture}.jpg?auth_key=${signature++}` }),
    'POST /api/user/avatar': () => {
      picture = after;
      throw new Error('offline');
    },
  });
  const userProfile = new UserProfileApi(api);
  await userProfile.profile.load();
  picture = meanwhile;
  const upload = userProfile.uploadAvatar(new Blob(['picture']), 'me.jpg');
  await (kept ? upload : expect(upload).rejects.toMatchObject({ kind: 'connectionError' }));
});
