import type { ReactElement } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { AccountSecurity, type AccountSecurityParts } from '../account/account-security';
import { defaultBuildSettings } from '../foundation/build-settings';
import { scriptedService } from '../foundation/scripted-service';
import { HostError } from '../platform/host-channels';
import { memoryPlatform } from '../platform/memory-platform';
import type { WechatSdk } from '../platform/sign-in-providers';
import type { Received } from '../ui/addresses';
import { AppInitializer } from './app-initializer';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a start that failed stops everything that it began, so that nothing runs twice after the next one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  vi.stubGlobal('location', { pathname: '/', search: '', origin: 'https://app.test' });
  vi.stubGlobal('fetch', async () => new Response(null, { status: 503 }));
  const platform = memoryPlatform();
  const subscribe = vi.spyOn(platform.lifecycle, 'subscribe');
  const launch = async () => {
    const app = new AppInitializer(platform, defaultBuildSettings);
    await app.start();
    return app;
  };
  const first = await launch();
  await first.confirmRegionConsent();
  const stage = first.stage.get();
  if (stage.kind !== 'ready') throw new Error(stage.kind);
  await stage.services.auth.signIn(async () => ({ token: 'token', refreshToken: 'refresh', user: { id: 7 } }));
  stage.services.stepBack();

  const next = await launch();
  subscribe.mockClear();
  expect(next.stage.get()).toEqual({ kind: 'failed', reason: 'service' });
  // By then its rooms would have begun to follow the device.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(subscribe).not.toHaveBeenCalled();
});

test('a phone that fails to tell the language of the app is not said to be full', async () => {
  const getAppLanguagePreference = () => Promise.reject(new HostError('busy'));
  const platform = memoryPlatform({ host: { 'com.quenmarsh.shared/app_language': { getAppLanguagePreference } } });
  const app = new AppInitializer(platform, defaultBuildSettings);
  await app.start();
  expect(app.stage.get()).toEqual({ kind: 'failed', reason: 'language' });
});

test('a WeChat that one parent has begun to link never becomes a way into the account of the next', async () => {
  vi.stubGlobal('location', { pathname: '/', search: '', origin: 'https://app.test' });
  const service = scriptedService({ '*': () => ({ code: 200, data: {} }) });
  vi.stubGlobal('fetch', service.fetch);
  const sendAuthorization = vi.fn<WechatSdk['sendAuthorization']>(async () => true);
  const onAuthorization = vi.fn<WechatSdk['onAuthorization']>(() => () => undefined);
  const wechat = { register: async () => true, isInstalled: async () => true, sendAuthorization, onAuthorization };
  const platform = memoryPlatform();
  const app = new AppInitializer({ ...platform, providers: { ...platform.providers, wechat } }, defaultBuildSettings);
  await app.start();
  await app.confirmRegionConsent();
  const stage = app.stage.get();
  if (stage.kind !== 'ready') throw new Error(stage.kind);
  const { auth, rooms } = stage.services;
  await auth.signIn(async () => ({ token: 'token', refreshToken: null, user: { id: 7 } }));

  const page = rooms.house.get().pages.accountSecurity?.draw({} as Received<'accountSecurity'>);
  const linked = new AccountSecurity((page as ReactElement<AccountSecurityParts>).props).bindProvider('WECHAT');
  await vi.waitFor(() => expect(sendAuthorization).toHaveBeenCalled());
  await auth.logout();
  await auth.signIn(async () => ({ token: 'token', refreshToken: null, user: { id: 8 } }));
  onAuthorization.mock.lastCall?.[0]({ errorCode: 0, code: 'code', state: sendAuthorization.mock.lastCall?.[0].state ?? null });
  await expect(linked).rejects.toMatchObject({ kind: 'cancel' });
  expect(service.requests.map(({ path }) => path)).not.toContain('/api/auth/wechat/bind');
});
