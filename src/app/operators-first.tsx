import { useEffect, type ReactNode } from 'react';
import { laterPage } from '../ui/later-page';
import { MaintenancePage } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import type { Services } from './services';

const RegionEntry = laterPage(async () => (await import('../auth/region-entry')).RegionEntry, 'account');

interface OperatorsFirstProps {
  readonly services: Services;
  readonly children: ReactNode;
}

/** While the operators have switched the app off, what they say takes the place of everything else, whatever has failed. */
export function OperatorsFirst({ services, children }: OperatorsFirstProps) {
  const { config, platform, region, regionChoice, rooms } = services;
  useEffect(() => config.keepFresh(platform.lifecycle), [config, platform]);
  useStore(config.remoteConfigNotifier);
  const { userId } = useStore(rooms.house);
  const { enabled, maintenanceMessage, maintenanceMessageIsDefault } = services.flags();
  if (enabled) return children;
  return (
    <MaintenancePage message={maintenanceMessageIsDefault ? undefined : maintenanceMessage}>
      {regionChoice && userId === null && <RegionEntry named region={region} choice={regionChoice} />}
    </MaintenancePage>
  );
}
