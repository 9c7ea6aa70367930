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

/** How a guardian gets to another region. */
export interface RegionChoice {
  /** A family that is signed in signs out first: else it would lose what waits to be sent. */
  readonly isSignedIn: () => Promise<boolean>;
  /** Leads to that region's documents and service. */
  readonly choose: (region: ServiceRegion) => Promise<void>;
}

interface RegionEntryProps {
  readonly region: ServiceRegion;
  /** Also names the current region, where nothing else does. */
  readonly named?: boolean;
  readonly disabled?: boolean;
  readonly choice: RegionChoice;
}

/** For a guardian who is signed out and belongs to the service of another region. */
export function RegionEntry({ region, named, disabled, choice }: RegionEntryProps) {
  const text = useText();
  const { showToast } = useMessenger();
  const [choosing, setChoosing] = useState(false);
  const tryTo = async (work: () => Promise<void>) => {
    try {
      await work();
    } catch (error) {
      logWarn('ServiceRegion', `switch_failed type=${errorKind(error)}`, undefined, stackTraceOf(error));
      showToast(text.region.changeServiceRegionFailed);
    }
  };
  const begin = async () => {
    if (await choice.isSignedIn()) showToast(text.region.signOutBeforeChange);
    else setChoosing(true);
  };
  const change = async (chosen: ServiceRegion) => {
    setChoosing(false);
    if (chosen !== region) await choice.choose(chosen);
  };
  return (
    <>
      <div className={styles.entry}>
        {named && <p>{region === 'CN' ? text.region.serviceRegionChina : text.region.serviceRegionGlobal}</p>}
        <Button
          kind="text"
          tone="secondary"
          disabled={disabled}
          data-testid="choose-service-region"
          onClick={() => void tryTo(begin)}
        >
          {text.region.chooseServiceRegion}
        </Button>
      </div>
      <BottomSheet open={choosing} onClose={() => setChoosing(false)} title={text.region.chooseServiceRegion}>
        <div className={styles.regions}>
          <p>{text.languageSettings.regionsNote}</p>
          <ListCard>
            {(['CN', 'GLOBAL'] as const).map((candidate) => (
              <ListRow
                key={candidate}
                icon={candidate === region ? 'check' : 'globe'}
                title={text.languageSettings.regions[candidate]}
                data-testid={`service-region-${candidate}`}
                onClick={() => void tryTo(() => change(candidate))}
              />
            ))}
          </ListCard>
        </div>
      </BottomSheet>
    </>
  );
}
