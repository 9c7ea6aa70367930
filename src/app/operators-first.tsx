import { Activity, useEffect, type ReactNode } from 'react';
import { laterPage } from '../ui/later-page';
import { MaintenancePage } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import type { Services } from './services';

const RegionEntry = laterPage(async () => (await import('../auth/region-entry')).RegionEntry, 'account');

interface OperatorsFirstProps {
  readonly services: Services;
  readonly children: ReactNode;
}

/**
 * While the operators have switched the app off, what they say takes the place of everything else, whatever has failed.
 * The pages are only hidden: a guardian who was filling in a form goes on with it.
 */
export function OperatorsFirst({ services, children }: OperatorsFirstProps) {
  const { config, platform, region, regionChoice, rooms } = services;
  useEffect(() => config.keepFresh(platform.lifecycle), [config, platform]);
  useStore(config.remoteConfigNotifier);
  const { userId } = useStore(rooms.house);
  const { enabled, maintenanceMessage, maintenanceMessageIsDefault } = services.flags();
  return (
    <>
      <Activity mode={enabled ? 'visible' : 'hidden'}>{children}</Activity>
      {!enabled && (
        <MaintenancePage message={maintenanceMessageIsDefault ? undefined : maintenanceMessage}>
          {regionChoice && userId === null && <RegionEntry named region={region} choice={regionChoice} />}
        </MaintenancePage>
      )}
    </>
  );
}
