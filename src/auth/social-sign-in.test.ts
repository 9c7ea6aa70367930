import { beforeAll, expect, test, vi } from 'vitest';
import { scriptedApi } from '../foundation/scripted-service';
import { loadTexts, showTexts } from '../l10n/texts';
import { HostError, scriptedHostChannels, type HostMethod } from '../platform/host-channels';
import type { WechatAuthRequest, WechatAuthResponse, WechatSdk } from '../platform/sign-in-providers';
import { SocialAuthService } from './social-auth-service';
import { loginFailureMessage } from './social-login-exception';
import { WechatSdkClient } from './wechat-sdk-client';

beforeAll(async () => {
  await showTexts('en');
  await loadTexts('auth');
});

/** WeChat with a user who answers at once, or never if `answer` is null. */
function scriptedWechat(
  answer: ((request: WechatAuthRequest) => Partial<WechatAuthResponse>) | null,
  sdk: Partial<WechatSdk> = {},
  appId = '1234',
) {
  const listeners = new Set<(response: WechatAuthResponse) => void>();
  const register = vi.fn(async () => true);
  const client = new WechatSdkClient(
    {
      register,
      isInstalled: async () => true,
      onAuthorization: (listener) => {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      sendAuthorization: async (request) => {
        if (answer) for (const tell of listeners) tell({ errorCode: 0, code: 'code', state: request.state, ...answer(request) });
        return true;
      },
      ...sdk,
    },
    { appId, universalLink: '' },
  );
  return { client, register, listeners };
}

const huaweiChannel = 'com.quenmarsh.huawei_account_ohos/methods';

function openSignIn({
  region = 'CN' as 'CN' | 'GLOBAL',
  wechat = null as WechatSdkClient | null,
  huawei = {} as Record<string, HostMethod>,
}) {
  const answer = { token: 'token', user: { id: 7 } };
  const { api, requests } = scriptedApi({
    'POST /api/auth/wechat/login': () => answer,
    'POST /api/auth/huawei/login': () => answer,
    'POST /api/auth/social/login': () => answer,
  });
  const signIn = vi.fn(async (ask: () => Promise<unknown>, _method?: string) => {
    await ask();
    return { token: 'token', refreshToken: null, userId: '7', user: { id: 7 } };
  });
  const service = new SocialAuthService({
    region,
    api,
    auth: { signIn, userId: null },
    host: {
      operatingSystem: 'ohos',
      channels: scriptedHostChannels({ [huaweiChannel]: huawei }),
      wechat,
      visitWechat: null,
      apple: { authorize: async () => ({ authorizationCode: 'code', identityToken: 'token' }) },
    },
  });
  return { service, requests, signIn };
}

test('a user who agrees in WeChat is signed in', async () => {
  const { client, register, listeners } = scriptedWechat(() => ({}));
  const { service, requests, signIn } = openSignIn({ wechat: client });
  await service.signInWith('wechat');
  await service.signInWith('wechat');
  expect(requests[0]).toMatchObject({ path: '/api/auth/wechat/login', body: { code: 'code', platform: 'Android' } });
  expect(signIn).toHaveBeenCalledWith(expect.anything(), 'wechat', undefined);
  expect(register).toHaveBeenCalledExactlyOnceWith('wx1234', null);
  expect(listeners.size).toBe(0);
});

test.each<[string, Parameters<typeof scriptedWechat>, string, string | null]>([
  ['refuses in WeChat', [() => ({ errorCode: -4 })], 'cancelled', null],
  [
    'comes back with the answer to another question',
    [() => ({ state: 'other' })],
    'authorizationFailed',
    'Authorization failed. Please try again.',
  ],
  [
    'has no WeChat',
    [() => ({}), { isInstalled: async () => false }],
    'clientNotInstalled',
    'Install WeChat on this device and try again.',
  ],
  [
    'has a WeChat that does not open',
    [null, { sendAuthorization: async () => false }],
    'authorizationFailed',
    'Authorization failed. Please try again.',
  ],
  ['has an app that was built without its id', [() => ({}), {}, ' '], 'notConfigured', 'Sign-in is not configured in this app'],
  [
    'has a WeChat that does not know the app',
    [() => ({}), { register: async () => false }],
    'notConfigured',
    'Sign-in is not configured in this app',
  ],
])('a user who %s is not signed in, and the next try can go well', async (_, wechat, code, message) => {
  const { client, listeners } = scriptedWechat(...wechat);
  const { service, requests } = openSignIn({ wechat: client });
  const error = await service.signInWith('wechat').catch((failure: unknown) => failure);
  expect(error).toMatchObject({ code });
  expect(loginFailureMessage(error, 'wechat')).toBe(message);
  expect([requests.length, listeners.size]).toEqual([0, 0]);
  await expect(service.signInWith('wechat')).rejects.toMatchObject({ code });
});

test('WeChat answers one question at a time, and is not waited for forever', async () => {
  vi.useFakeTimers();
  try {
    const { client, listeners } = scriptedWechat(null);
    const first = expect(client.requestWechatAuthorizationCode()).rejects.toMatchObject({ code: 'timeout' });
    await expect(client.requestWechatAuthorizationCode()).rejects.toMatchObject({ code: 'concurrentOperation' });
    await vi.advanceTimersByTimeAsync(60_000);
    await first;
    expect(listeners.size).toBe(0);
  } finally {
    vi.useRealTimers();
  }
});

const huaweiAnswer = (question: unknown) => ({ authCode: ' code ', openID: 42, idToken: '', ...(question as object) });

test('a user who has a Huawei account is signed in with what the service needs to verify it', async () => {
  const { service, requests } = openSignIn({ huawei: { isAvailable: () => ' TRUE ', signIn: huaweiAnswer } });
  await service.signInWith('huawei');
  expect(requests[0]?.body).toEqual({
    authorizationCode: 'code',
    idToken: null,
    openId: '42',
    unionId: null,
    state: expect.stringMatching(/^huawei_login_[\w-]{22}$/) as string,
    nonce: expect.stringMatching(/^[\w-]{43}$/) as string,
    platform: 'HarmonyOS',
  });
});

test.each<[string, Record<string, HostMethod>, string]>([
  ['no account service', {}, 'notConfigured'],
  ['an account service that is off', { isAvailable: () => 0 }, 'notConfigured'],
  ['an account service that fails', { isAvailable: () => Promise.reject(new HostError('500', 'broken')) }, 'authorizationFailed'],
  [
    'an answer to another question',
    { isAvailable: () => 1, signIn: (question) => ({ ...huaweiAnswer(question), nonce: 'other' }) },
    'authorizationFailed',
  ],
  ['an empty answer', { isAvailable: () => 1, signIn: () => null }, 'authorizationFailed'],
  [
    'a user who stops',
    { isAvailable: () => 1, signIn: () => Promise.reject(new HostError('1001', '用户取消登录')) },
    'cancelled',
  ],
])('with %s no user is signed in through Huawei', async (_, huawei, code) => {
  const { service, requests } = openSignIn({ huawei });
  await expect(service.signInWith('huawei')).rejects.toMatchObject({ code });
  expect(requests).toEqual([]);
});

test('abroad only an Apple account signs in', async () => {
  const { service, requests, signIn } = openSignIn({ region: 'GLOBAL', wechat: scriptedWechat(() => ({})).client });
  await expect(service.signInWith('wechat')).rejects.toMatchObject({ code: 'unsupported' });
  await expect(service.signInWith('huawei')).rejects.toMatchObject({ code: 'unsupported' });
  await service.signInWith('apple');
  expect(requests.map(({ body }) => body)).toEqual([{ provider: 'APPLE', authorizationCode: 'code', identityToken: 'token' }]);
  expect(signIn).toHaveBeenCalledWith(expect.anything(), 'apple', undefined);
});
