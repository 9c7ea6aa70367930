/*
 * Shows a row that opens a place to rate the app, and shows nothing while the settings are
 * missing, switched off or without an address. The settings are read anew on each render, and a
 * tap hands the entry from that render to launchStoreReview. The outcome comes back as a status,
 * which decides whether an error toast appears.
 */
import { useState } from 'react';
import { logWarn, stackTraceOf } from '../foundation/logger';
import type { RemoteConfigStore } from '../foundation/remote-config';
import { textsOf } from '../l10n/use-text';
import type { Platform } from '../platform/platform';
import { ListRow } from '../ui/list-row';
import { appTitleForLocale } from '../ui/locale-look';
import { useMessenger } from '../ui/messenger-view';
import { useStore } from '../ui/use-store';
import { launchStoreReview, readStoreReviewConfig, storeReviewTargets } from './store-review';

const { useText } = textsOf('engagement');

export interface StoreReviewEntryCardProps {
  readonly config: RemoteConfigStore;
  readonly platform: Pick<Platform, 'device' | 'host' | 'links'>;
  /** Where this app was installed from. */
  readonly store: string;
}

/** Invites to rate the app where it came from; only there while the operators name a place for it. */
export function StoreReviewEntryCard({ config, platform: { device, host, links }, store }: StoreReviewEntryCardProps) {
  const text = useText();
  const { showToast } = useMessenger();
  const [opening, setOpening] = useState(false);
  // The result isn't used; the subscription makes the row follow changes of the settings.
  useStore(config.remoteConfigNotifier);
  // The settings and the launch compare platform names in lower case.
  const platform = device.operatingSystem.toLowerCase();
  const entry = readStoreReviewConfig(config, platform);
  // This return has to stay below the hooks, which React needs in the same order on every render.
  if (!entry?.enabled || storeReviewTargets(entry).length === 0) return null;

  async function open(): Promise<void> {
    setOpening(true);
    // A rejection becomes a failed status, so the row is enabled again and the toast still
    // appears.
    const { status } = await launchStoreReview(entry, { platform, store, host, openExternally: links.openExternally }).catch(
      (error: unknown) => {
        logWarn('StoreReviewEntry', 'store review launch failed', error, stackTraceOf(error));
        return { status: 'failed' };
      },
    );
    setOpening(false);
    if (!status.startsWith('opened')) showToast(text.storeReview.openStoreFailed, { tone: 'error' });
  }

  return (
    <ListRow
      icon="star"
      tone="sun"
      title={text.storeReview.rateApp}
      note={text.storeReview.rateNamedAppNote({ appName: appTitleForLocale(text.locale) })}
      disabled={opening}
      data-testid="profile-store-review-entry"
      onClick={() => void open()}
    />
  );
}
