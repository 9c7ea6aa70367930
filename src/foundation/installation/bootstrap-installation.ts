import type { ServiceEnvironment } from '../environment';
import type { ServiceRegion } from '../region';
import { trustedRegionOfChannel, type DistributionContext } from './distribution';
import type { ServiceDomainStore } from './service-domain';

/**
 * Secures the installation and binds it to the region of the channel through which it came; with `regionChoice`, a
 * region whose documents were accepted stays. Nothing that depends on a region may be built before this has answered
 * with it.
 */
export async function bootstrapInstallationDomain(
  domain: ServiceDomainStore,
  distribution: DistributionContext,
  environment: ServiceEnvironment,
  regionChoice = false,
): Promise<ServiceRegion> {
  const bound = await domain.ensureInstallationDomain();
  const chosen = regionChoice && bound.accepted ? bound.region : null;
  const region = chosen ?? trustedRegionOfChannel(distribution);
  environment.validateProductionConfiguration(region);
  await domain.rebindRegion(region);
  return region;
}
