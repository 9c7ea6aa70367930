import { useState } from 'react';
import { errorKind } from '../base/errors';
import { logWarn, stackTraceOf } from '../foundation/logger';
import type { ServiceRegion } from '../foundation/region';
import { textsOf } from '../l10n/use-text';
import { BottomSheet } from '../ui/bottom-sheet';
import { Button } from '../ui/button';
import { ListCard, ListRow } from '../ui/list-row';
import { useMessenger } from '../ui/messenger-view';
import styles from './region-entry.module.css';

const { useText } = textsOf('account');

export interface RegionEntryProps {
  readonly region: ServiceRegion;
  /** Where nothing else tells which region it is now. */
  readonly named?: boolean;
  readonly disabled?: boolean;
  /** Leads to the other region's documents and service. */
  readonly choose: (region: ServiceRegion) => Promise<void>;
}

/** For a guardian who is signed out and belongs to the service of another region. */
export function RegionEntry({ region, named, disabled, choose }: RegionEntryProps) {
  const text = useText();
  const { showToast } = useMessenger();
  const [choosing, setChoosing] = useState(false);
  const change = async (chosen: ServiceRegion) => {
    setChoosing(false);
    try {
      if (chosen !== region) await choose(chosen);
    } catch (error) {
      logWarn('ServiceRegion', `switch_failed type=${errorKind(error)}`, undefined, stackTraceOf(error));
      showToast(text.region.changeServiceRegionFailed, { tone: 'error' });
    }
  };
  return (
    <div className={styles.entry}>
      {named && <p>{region === 'CN' ? text.region.serviceRegionChina : text.region.serviceRegionGlobal}</p>}
      <Button
        kind="text"
        tone="secondary"
        disabled={disabled}
        data-testid="choose-service-region"
        onClick={() => setChoosing(true)}
      >
        {text.region.chooseServiceRegion}
      </Button>
      <BottomSheet open={choosing} onClose={() => setChoosing(false)} title={text.region.chooseServiceRegion}>
        <ListCard>
          {(['CN', 'GLOBAL'] as const).map((candidate) => (
            <ListRow
              key={candidate}
              icon={candidate === region ? 'check' : 'globe'}
              title={text.languageSettings.regions[candidate]}
              data-testid={`service-region-${candidate}`}
              onClick={() => void change(candidate)}
            />
          ))}
        </ListCard>
      </BottomSheet>
    </div>
  );
}
