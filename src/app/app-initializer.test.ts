import type { ReactElement } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { AccountSecurity, type AccountSecurityParts } from '../account/account-security';
import type { BookContentService } from '../books/book-content-service';
import { defaultBuildSettings } from '../foundation/build-settings';
import { scriptedService } from '../foundation/scripted-service';
import { currentText } from '../l10n/texts';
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

/** The next start of a family that is signed in, with another version of the app, while the service answers like this. */
async function openAgain(answers: Parameters<typeof scriptedService>[0]) {
  vi.stubGlobal('fetch', scriptedService({ '*': () => ({}) }).fetch);
  const platform = memoryPlatform();
  const before = await openApp(platform);
  await before.signIn(7);
  before.services.stepBack();

  const service = scriptedService(answers);
  vi.stubGlobal('fetch', service.fetch);
  const device = { ...platform.device, app: { version: '2.0.0', build: '1' } };
  const app = new AppInitializer({ ...platform, device }, defaultBuildSettings);
  await app.start();
  return { ...service, app, platform, stage: () => app.stage.get().kind };
}

const down = () => new Response(null, { status: 503 });

test('a start that failed goes on when the connection is back, and nothing runs twice then', async () => {
  const { app, platform, stage, answers, requests } = await openAgain({
    '*': down,
    // The token has to be renewed first.
    'GET /api/user/profile': ({ headers }) =>
      headers.get('Authorization') === 'Bearer new' ? { id: 7 } : new Response(null, { status: 401 }),
  });
  expect(app.stage.get()).toEqual({ kind: 'failed', reason: 'service' });
  for (let tries = 0; tries < 5; tries += 1) await app.start();
  answers['*'] = () => ({ token: 'new', refreshToken: 'again' });
  requests.length = 0;
  platform.device.online.set(false);
  expect(stage()).toBe('failed');
  platform.device.online.set(true);
  await vi.waitFor(() => expect(stage()).toBe('ready'));
  // The first try that arrives tells from which version this one comes.
  const told = requests.find(({ path }) => path === '/api/user/profile')?.headers.get('X-Client-Info');
  expect(JSON.parse(atob(told ?? ''))).toMatchObject({ av: '2.0.0', lv: '1.0.0' });

  requests.length = 0;
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
  platform.lifecycle.set('paused');
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(0));
  expect(requests.filter(({ path }) => path === '/api/config/client')).toHaveLength(1);
  vi.restoreAllMocks();
});

test('a start that still waits over a lost connection goes on over the next one', async () => {
  const { app, platform, stage, answers } = await openAgain({ '*': down });
  let lose: ((reason: unknown) => void) | undefined;
  answers['GET /api/user/profile'] = () => new Promise((_, reject) => (lose = reject));
  void app.start();
  await vi.waitFor(() => expect(lose).toBeDefined());
  platform.device.online.set(false);
  platform.device.online.set(true);
  answers['GET /api/user/profile'] = () => ({ id: 7 });
  lose?.(new TypeError('Load failed'));
  await vi.waitFor(() => expect(stage()).toBe('ready'));
});

test('a start that fails during maintenance knows of it, and goes on when that is over', async () => {
  const enabled = (value: boolean) => () => ({ configs: { 'fennostrada.application.enabled': { value } } });
  const { app, stage, answers } = await openAgain({
    'GET /api/config/client': () => new Promise((resolve) => setTimeout(() => resolve(enabled(false)()), 50)),
    '*': down,
  });
  expect([stage(), app.services.get()?.flags().enabled]).toEqual(['failed', false]);
  Object.assign(answers, { '*': () => ({ id: 7 }), 'GET /api/config/client': enabled(true) });
  await app.services.get()?.config.refreshRemoteConfig();
  await vi.waitFor(() => expect(stage()).toBe('ready'));
});

test('a phone that is slow to name its store can try again, and is not sent to install the app anew', async () => {
  let isSlow = true;
  const getPackageChannel = () => (isSlow ? new Promise(() => undefined) : 'official');
  const platform = memoryPlatform({ host: { 'com.quenmarsh.fennostrada/distribution': { getPackageChannel } } });
  const app = new AppInitializer(platform, defaultBuildSettings);
  await app.start();
  expect(app.stage.get()).toEqual({ kind: 'failed', reason: 'host' });
  isSlow = false;
  await app.start();
  expect(app.stage.get().kind).toBe('consent');
});

test('a page that is back after another one has used the records waits for its new start, and tells of no other failure', async () => {
  const { answers, fetch } = scriptedService({ '*': () => ({}) });
  vi.stubGlobal('fetch', fetch);
  const platform = memoryPlatform();
  const { app, services, signIn } = await openApp(platform);
  await signIn(7);
  const told = vi.fn();
  services.messages.attachMessagePresenter(told);
  let answer: ((response: Response) => void) | undefined;
  vi.stubGlobal('fetch', () => new Promise((resolve) => (answer = resolve)));
  const back = app.stepBack('meanwhile');
  await vi.waitFor(() => expect(answer).toBeDefined());
  // Another family member has signed out there.
  answers['*'] = () => new Response(null, { status: 401 });
  platform.secureStore.failure = new Error('Another window works with the records');
  await services.recordAppOpen();
  expect([app.stage.get().kind, told.mock.calls]).toEqual(['waiting', []]);
  answer?.(new Response(null, { status: 502 }));
  await back;
  expect(app.stage.get()).toEqual({ kind: 'over', why: 'meanwhile' });
});

test('a German phone that can not open its records reads why in English', async () => {
  const platform = memoryPlatform({ locales: ['de-DE'] });
  platform.secureStore.failure = new Error('locked');
  const app = new AppInitializer(platform, defaultBuildSettings);
  await app.start();
  expect([app.stage.get(), currentText().locale]).toEqual([{ kind: 'failed', reason: 'storage' }, 'en']);
});

test.each([
  ['fails', 'busy', { kind: 'failed', reason: 'language' }],
  ['never answers', 'timeout', { kind: 'consent' }],
])('a phone that %s when the app asks for its language is not said to be full', async (_, code, stage) => {
  const getAppLanguagePreference = () => Promise.reject(new HostError(code));
  const platform = memoryPlatform({ host: { 'com.quenmarsh.shared/app_language': { getAppLanguagePreference } } });
  const app = new AppInitializer(platform, defaultBuildSettings);
  await app.start();
  expect(app.stage.get()).toMatchObject(stage);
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
