import { useEffect, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { CountBadge } from '../ui/count-badge';
import { ListRow } from '../ui/list-row';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import type { SupportChatRoom } from './open-support-chat';

const { useText } = textsOf('account');

/** The way to support, with the number of answers that wait there. */
export function SupportRow({ support }: { readonly support: SupportChatRoom }) {
  const { me: text, shell } = useText();
  const pages = usePages();
  const { showToast } = useMessenger();
  const unread = useStore(support.unreadCount);
  const [opening, setOpening] = useState(false);
  const available = support.isSupportEntryEnabled();
  useEffect(() => void support.refreshUnread(), [support, available]);

  async function open(): Promise<void> {
    if (!available) return showToast(text.supportUnavailable);
    if (opening) return;
    setOpening(true);
    const failure = await support.navigateToSupportFeedback(pages);
    setOpening(false);
    if (failure !== null) showToast(failure || text.supportUnavailable);
  }

  return (
    <ListRow
      icon="chat"
      title={text.support}
      note={available ? text.supportNote : text.supportNotOpenYet}
      trailing={
        unread > 0 && (
          <>
            <CountBadge count={unread} />
            <SpokenOnly>{shell.attentionSpoken}</SpokenOnly>
          </>
        )
      }
      data-testid="profile-support-entry"
      onClick={() => void open()}
    />
  );
}
