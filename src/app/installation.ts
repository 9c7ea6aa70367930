import { PrivacyConsents } from '../auth/privacy-consent';
import type { BuildSettings } from '../foundation/build-settings';
import { loadServiceEnvironment, type ServiceEnvironment } from '../foundation/environment';
import { bootstrapInstallationDomain } from '../foundation/installation/bootstrap-installation';
import { loadDistributionContext, type DistributionContext } from '../foundation/installation/distribution';
import { InstallationStore } from '../foundation/installation/installation';
import { ServiceDomainStore } from '../foundation/installation/service-domain';
import type { ServiceRegion } from '../foundation/region';
import { UserRecords } from '../foundation/user-records';
import type { Platform } from '../platform/platform';
import type { Preferences } from '../platform/preferences';

/** What is known of this installation before a guardian has agreed to anything. Nothing in here talks to the service. */
export interface Installation {
  readonly preferences: Preferences;
  readonly store: InstallationStore;
  readonly domain: ServiceDomainStore;
  readonly consents: PrivacyConsents;
  readonly distribution: DistributionContext;
  readonly environment: ServiceEnvironment;
  readonly region: ServiceRegion;
}

export async function openInstallation(platform: Platform, settings: BuildSettings): Promise<Installation> {
  const preferences = await platform.loadPreferences();
  const { host, files, secureStore, device } = platform;
  const store = new InstallationStore({ host, files, secureStore, preferences });
  const consents = new PrivacyConsents(preferences);
  const domain = new ServiceDomainStore({
    installation: store,
    preferences,
    acceptedConsentForRegion: (region) => consents.acceptedConsentForRegion(region),
    async leaveRegion(region) {
      const records = new UserRecords(preferences, platform, store, region);
      // Without an owner they are those of an earlier version, and `domain` keeps its words.
      if (records.owner !== null) await records.vacate();
    },
  });
  const [distribution, environment] = await Promise.all([
    loadDistributionContext(host, settings),
    loadServiceEnvironment(settings, device),
  ]);
  const region = await bootstrapInstallationDomain(domain, distribution, environment, settings.regionChoice);
  return { preferences, store, domain, consents, distribution, environment, region };
}
