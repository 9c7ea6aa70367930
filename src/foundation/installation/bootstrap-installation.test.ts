/*
 * Runs the first start of an installation on an in-memory platform and checks which region it ends
 * up bound to. `start` feeds the package channel through a fake host and the environment through
 * the build settings, then passes both contexts to `bootstrapInstallationDomain`.
 */
import { expect, test } from 'vitest';
import { memoryPlatform } from '../../platform/memory-platform';
import { defaultBuildSettings } from '../build-settings';
import { loadServiceEnvironment } from '../environment';
import { bootstrapInstallationDomain } from './bootstrap-installation';
import { loadDistributionContext } from './distribution';
import { InstallationStore } from './installation';
import { ServiceDomainStore } from './service-domain';

async function start(packageChannel: string, environment: string) {
  const platform = memoryPlatform({
    host: { 'com.quenmarsh.fennostrada/distribution': { getPackageChannel: () => packageChannel } },
  });
  const preferences = await platform.loadPreferences();
  const settings = { ...defaultBuildSettings, environment };
  const installation = new InstallationStore({ ...platform, preferences });
  const domain = new ServiceDomainStore({
    installation,
    preferences,
    // No region has an accepted policy, as on a first start.
    acceptedConsentForRegion: () => null,
    leaveRegion: async () => undefined,
  });
  // `regionChoice` is left at false, so the channel alone decides the region.
  const region = await bootstrapInstallationDomain(
    domain,
    await loadDistributionContext(platform.host, settings),
    await loadServiceEnvironment(settings, platform.device),
  );
  // The bound region is read back from the store, which shows that the answer was also bound and
  // not merely returned.
  return { region, bound: domain.boundRegionCode() };
}

test.each([
  ['official', 'production', 'CN'],
  ['official', 'development', 'CN'],
  ['google_play', 'production', 'GLOBAL'],
])('the first start of a package from %s in %s serves %s', async (packageChannel, environment, region) => {
  expect(await start(packageChannel, environment)).toEqual({ region, bound: region });
});

test.each([
  ['somewhere', 'production', 'Trusted distribution channel is unavailable'],
  ['google_play', 'development', 'GLOBAL development service is not configured'],
])('a package from %s doesn’t start in %s', async (packageChannel, environment, message) => {
  // `somewhere` is no known store, so its channel becomes `UNKNOWN`, for which
  // `trustedRegionOfChannel` throws.
  await expect(start(packageChannel, environment)).rejects.toThrow(message);
});
