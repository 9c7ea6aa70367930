/*
 * Checks which channel is read from the host's answer or, when it gives none, from the build
 * settings, and which region follows. `load` takes the answer as a function, so that a test can
 * return a text, null or a promise that never settles.
 */
import { expect, test, vi } from 'vitest';
import { memoryPlatform } from '../../platform/memory-platform';
import { defaultBuildSettings, type BuildSettings } from '../build-settings';
import { loadDistributionContext, trustedRegionOfChannel, type DistributionContext } from './distribution';

function load(answer: () => unknown, settings: Partial<BuildSettings> = {}): Promise<DistributionContext> {
  const { host } = memoryPlatform({
    host: { 'com.quenmarsh.fennostrada/distribution': { getPackageChannel: answer } },
  });
  return loadDistributionContext(host, { ...defaultBuildSettings, ...settings });
}

// `global_official` is a known store without a region: its channel is `UNKNOWN`, yet it counts as
// resolved. Store names are matched with their case, so `Official` is not recognised at all.
test.each([
  ['official', 'ANDROID_OFFICIAL_APK', false, 'CN'],
  ['huawei', 'ANDROID_DOMESTIC_MARKET', false, 'CN'],
  ['google_play', 'ANDROID_GOOGLE_PLAY', false, 'GLOBAL'],
  ['global_official', 'UNKNOWN', false, null],
  ['Official', 'UNKNOWN', true, null],
])('a package from %s came through %s (unresolved: %s) and serves %s', async (answer, channel, unresolved, region) => {
  const context = await load(() => answer);
  expect(context).toMatchObject({ channel, unresolved, rawChannel: answer });
  if (region) expect(trustedRegionOfChannel(context)).toBe(region);
  else expect(() => trustedRegionOfChannel(context)).toThrow('Trusted distribution channel is unavailable');
});

// Only the store setting can resolve the channel. `Play-Store` is normalised to `PLAY_STORE` and
// accepted, but `google` beside the channel `official` is a contradiction. Without a store, a Play
// name in the other two settings gives the channel and leaves it unresolved, and `official` as the
// channel overrules the legacy one.
test.each<[Partial<BuildSettings>, Partial<DistributionContext>]>([
  [{}, { channel: 'UNKNOWN', unresolved: true, rawChannel: 'official' }],
  [{ distributionStore: 'Play-Store' }, { channel: 'ANDROID_GOOGLE_PLAY', unresolved: false, store: 'google_play' }],
  [
    { distributionStore: 'google', distributionChannel: 'official' },
    { channel: 'UNKNOWN', unresolved: true },
  ],
  [
    { distributionStore: '', distributionChannel: 'google-play' },
    { channel: 'ANDROID_GOOGLE_PLAY', unresolved: true },
  ],
  [
    { distributionStore: '', legacyChannel: 'playstore' },
    { channel: 'ANDROID_GOOGLE_PLAY', unresolved: true },
  ],
  [
    { distributionStore: '', distributionChannel: 'official', legacyChannel: 'playstore' },
    { channel: 'UNKNOWN', unresolved: true },
  ],
])('when the package says nothing, the settings %j give %j: never a package for CN', async (settings, context) => {
  expect(await load(() => null, settings)).toMatchObject(context);
});

test('a host that takes longer than a second has not answered', async () => {
  vi.useFakeTimers();
  // The fake clock must be in place before this call, because the limit of 1000 ms starts inside
  // it.
  const context = load(() => new Promise(() => undefined));
  await vi.advanceTimersByTimeAsync(1000);
  expect((await context).unresolved).toBe(true);
  vi.useRealTimers();
});
