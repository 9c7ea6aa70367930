import { contentLinkPolicy, isAllowedLinkTarget } from '../documents/content-policy';
import { tryParseUri } from '../foundation/urls';
import { textsOf } from '../l10n/use-text';
import type { Location } from '../ui/addresses';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import type { NewsPlace } from './notification-coordinator';

const { useText } = textsOf('engagement');

/** Links without a scheme, such as "/me". */
const insideTheApp = contentLinkPolicy([], []);

/** Opens the links of the news: inside the app where they lead there, else outside. */
export function useNewsLinks({ placeOfLink, core }: NewsPlace): (target: string) => void {
  const text = useText().notifications;
  const pages = usePages();
  const { showToast } = useMessenger();
  const open = async (target: string) => {
    if (target === '') return;
    const location = placeOfLink(target) ?? (isAllowedLinkTarget(insideTheApp, target) ? (target as Location) : null);
    // A second window would take the records of this device from the one in use.
    if (location !== null) return pages.follow(location);
    const opened = tryParseUri(target) !== null && (await core.platform.links.openExternally(target).catch(() => false));
    if (!opened) showToast(text.openLinkFailed, { tone: 'error' });
  };
  return (target) => void open(target);
}
