import { tryParseUri } from '../foundation/urls';
import { textsOf } from '../l10n/use-text';
import type { Links } from '../platform/links';
import { useMessenger } from '../ui/messenger-view';

const { useText } = textsOf('documents');

export type OpenExternally = Links['openExternally'];

/** Opens the links of a document outside the app: addresses of the secure web, and no others. */
export function useDocumentLinks(openExternally: OpenExternally): (target: string) => void {
  const { compliance } = useText();
  const { showToast } = useMessenger();
  const open = async (target: string) => {
    const address = tryParseUri(target);
    const safe = address?.protocol === 'https:' && address.hostname !== '';
    if (!safe) showToast(compliance.unsafeLink, { tone: 'error' });
    else if (!(await openExternally(address.href).catch(() => false))) showToast(compliance.openLinkFailed, { tone: 'error' });
  };
  return (target) => void open(target);
}
