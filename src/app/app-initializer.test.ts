import { afterEach, expect, test, vi } from 'vitest';
import { defaultBuildSettings } from '../foundation/build-settings';
import { HostError } from '../platform/host-channels';
import { memoryPlatform } from '../platform/memory-platform';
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
