import { useState } from 'react';
import type { Texts } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';
import { useMessenger } from '../ui/messenger-view';
import { useStore } from '../ui/use-store';
import type { AppUpdateService, ShownUpdate, UpdateAction } from './app-update-service';
import { formatVersionWithBuild } from './release';

const { useText } = textsOf('engagement');

/** Where an update is offered, over whatever page is open. */
export function UpdateDialogPlace({ updates }: { readonly updates: AppUpdateService }) {
  const shown = useStore(updates.shown);
  // The last one stays in it until it has faded out.
  const [last, setLast] = useState(shown);
  if (shown && shown !== last) setLast(shown);
  return last && <UpdateDialog {...last} open={shown !== null} />;
}

function UpdateDialog({ decision, canUpdate, inMarket, answer: tell, open }: ShownUpdate & { readonly open: boolean }) {
  const { appUpdate: text, network } = useText();
  const { showToast } = useMessenger();
  const answer = async (action: UpdateAction | null) => {
    const failure = await tell(action);
    if (failure) showToast(failure === 'offline' ? network.cannotConnect : text.noUpdateLink, { tone: 'error' });
  };
  const { release, forced } = decision;
  const canDownload = release.storeWebUrl !== null;
  const button = (action: UpdateAction, label: string, main: boolean) => (
    <Button kind={main ? 'filled' : 'text'} onClick={() => void answer(action)}>
      {label}
    </Button>
  );
  const updateLabel = inMarket && canDownload ? text.updateInStore : text.updateNow;
  return (
    <Dialog
      open={open}
      onClose={() => void answer(null)}
      dismissible={!forced}
      data-unasked
      icon="sparkle"
      title={release.title ?? text.newVersion}
      text={buildUpdateDialogMessage(decision, canUpdate || canDownload, text)}
      data-testid="app-update-dialog"
      actions={
        <>
          {!forced && button('later', text.later, false)}
          {canDownload && button('download', release.downloadButtonText ?? text.downloadNow, !canUpdate)}
          {canUpdate && button('update', release.buttonText ?? updateLabel, true)}
          {forced && !canUpdate && !canDownload && button('dismiss', text.back, true)}
        </>
      }
    />
  );
}

function buildUpdateDialogMessage(
  { release, forced, target }: ShownUpdate['decision'],
  anyAction: boolean,
  text: Texts<'engagement'>['appUpdate'],
): string {
  const { latestDisplayVersion, latestVersion, latestBuildNumber, changelog } = release;
  const version = latestDisplayVersion ?? formatVersionWithBuild(latestVersion, latestBuildNumber) ?? target;
  const news = changelog?.replaceAll('\r\n', '\n').replaceAll(String.raw`\n`, '\n');
  const parts = [version !== null && text.latestVersion({ version }), news].filter(Boolean);
  if (parts.length === 0) parts.push(text.updatePlease);
  if (forced && !anyAction) parts.push(text.noUpdateLink);
  return parts.join('\n\n');
}
