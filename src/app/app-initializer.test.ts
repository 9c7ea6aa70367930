import type { ReactElement } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { AccountSecurity, type AccountSecurityParts } from '../account/account-security';
import type { BookContentService } from '../books/book-content-service';
import { defaultBuildSettings } from '../foundation/build-settings';
import { scriptedService } from '../foundation/scripted-service';
import { HostError } from '../platform/host-channels';
import { memoryPlatform } from '../platform/memory-platform';
import type { Platform } from '../platform/platform';
import type { WechatSdk } from '../platform/sign-in-providers';
import { AppInitializer } from './app-initializer';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** The app on a device whose guardian has just agreed. */
async function openApp(platform: Platform) {
  vi.stubGlobal('location', { pathname: '/', search: '', origin: 'https://app.test' });
  const app = new AppInitializer(platform, defaultBuildSettings);
  await app.start();
  await app.confirmRegionConsent();
  const stage = app.stage.get();
  if (stage.kind !== 'ready') throw new Error(stage.kind);
  const { auth, rooms } = stage.services;
  const signIn = (id: number) => auth.signIn(async () => ({ token: 'token', refreshToken: 'refresh', user: { id } }));
  /** What a page is drawn with. */
  const propsOf = (page: 'accountSecurity' | 'language') => {
    const drawn = rooms.house.get().pages[page]?.draw({ location: '/' } as never) as ReactElement;
    return drawn.props;
  };
  return { app, services: stage.services, signIn, propsOf };
}

test('a start that failed stops everything that it began, so that nothing runs twice after the next one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  vi.stubGlobal('fetch', async () => new Response(null, { status: 503 }));
  const platform = memoryPlatform();
  const subscribe = vi.spyOn(platform.lifecycle, 'subscribe');
  const first = await openApp(platform);
  await first.signIn(7);
  first.services.stepBack();

  const next = new AppInitializer(platform, defaultBuildSettings);
  await next.start();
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
  const service = scriptedService({ '*': () => ({ code: 200, data: {} }) });
  vi.stubGlobal('fetch', service.fetch);
  const sendAuthorization = vi.fn<WechatSdk['sendAuthorization']>(async () => true);
  const onAuthorization = vi.fn<WechatSdk['onAuthorization']>(() => () => undefined);
  const wechat = { register: async () => true, isInstalled: async () => true, sendAuthorization, onAuthorization };
  const platform = memoryPlatform();
  const { services, signIn, propsOf } = await openApp({ ...platform, providers: { ...platform.providers, wechat } });
  await signIn(7);
  const linked = new AccountSecurity(propsOf('accountSecurity') as AccountSecurityParts).bindProvider('WECHAT');
  await vi.waitFor(() => expect(sendAuthorization).toHaveBeenCalled());
  await services.auth.logout();
  await signIn(8);
  onAuthorization.mock.lastCall?.[0]({ errorCode: 0, code: 'code', state: sendAuthorization.mock.lastCall?.[0].state ?? null });
  await expect(linked).rejects.toMatchObject({ kind: 'cancel' });
  expect(service.requests.map(({ path }) => path)).not.toContain('/api/auth/wechat/bind');
});

test('a family whose language has no explanations is asked for another until the app speaks one that has', async () => {
  vi.stubGlobal('fetch', scriptedService({ '*': () => ({ code: 200, data: {} }) }).fetch);
  const { app, propsOf } = await openApp(memoryPlatform({ locales: ['zh-TW'] }));
  const { state } = (propsOf('language') as { content: BookContentService }).content.preference;
  expect(state.get().choiceRequired).toBe(true);
  await app.appLanguage.setAppLanguage('en');
  expect(state.get()).toMatchObject({ locale: 'en', choiceRequired: false });
});
