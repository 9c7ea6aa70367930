import { tryParseUri } from '../foundation/urls';
import { textsOf } from '../l10n/use-text';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import type { NewsPlace } from './open-engagement';

const { useText } = textsOf('engagement');

/** Opens the links of the news: inside the app where they lead there, else outside. */
export function useNewsLinks({ placeOfLink, core }: NewsPlace): (target: string) => void {
  const text = useText().notifications;
  const pages = usePages();
  const { showToast } = useMessenger();
  const open = async (target: string) => {
    const location = placeOfLink(target);
    // A second window would take the records of this device from the one in use.
    if (location !== null) return pages.follow(location);
    if (!tryParseUri(target)) return undefined;
    if (!(await core.platform.links.openExternally(target).catch(() => false))) showToast(text.openLinkFailed, { tone: 'error' });
    return undefined;
  };
  return (target) => void open(target);
}
