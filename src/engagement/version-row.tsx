import { useState } from 'react';
import { logWarn } from '../foundation/logger';
import { textsOf } from '../l10n/use-text';
import { useAsk } from '../ui/ask';
import { ListRow } from '../ui/list-row';
import { usePages } from '../ui/pages';
import { Spinner } from '../ui/spinner';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import { newsAt, type NewsPlace } from './notification-coordinator';

const { useText } = textsOf('engagement', 'account');

interface VersionRowProps {
  readonly news: NewsPlace;
  /** In the form in which support asks a guardian for it. */
  readonly version: string;
}

/** Which version this is, and whether there is a newer one. */
export function VersionRow({ news, version }: VersionRowProps) {
  const { shell, me, appUpdate: text } = useText();
  const ask = useAsk();
  const pages = usePages();
  const newVersion = useStore(news.signs, (signs) => signs.newVersion);
  const [checking, setChecking] = useState(false);

  async function manualUpdateCheck(): Promise<void> {
    if (checking) return;
    setChecking(true);
    const { updates } = newsAt(news);
    const refresh = await news.core.config.refreshRemoteConfig();
    if (refresh.outcome === 'failed') logWarn('AppUpdate', 'manual refresh remote config failed: ', refresh.error);
    const { decision, release } = updates;
    setChecking(false);
    // The guardian has moved on to another page.
    if (!pages.onTop) return;
    if (decision) await updates.performUpdateAction(decision);
    else if (refresh.outcome === 'failed')
      await ask({ title: text.checkFailed, text: text.checkFailedNote({ version }), yes: text.gotIt });
    else if (release) await ask({ title: text.upToDate, text: text.upToDateNote({ version }), yes: text.gotIt });
    else await ask({ title: text.versionInfo, text: text.noUpdateInfoNote({ version }), yes: text.gotIt });
  }

  return (
    <ListRow
      icon="info"
      tone="sun"
      title={shell.versionInformation}
      value={version}
      dot={newVersion}
      trailing={checking ? <Spinner size={20} /> : newVersion && <SpokenOnly>{me.newVersionAvailable}</SpokenOnly>}
      data-testid="profile-version-entry"
      onClick={() => void manualUpdateCheck()}
    />
  );
}
