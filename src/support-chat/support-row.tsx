import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { CountBadge } from '../ui/count-badge';
import { ListRow } from '../ui/list-row';
import { Spinner } from '../ui/spinner';
import { SpokenOnly } from '../ui/spoken-only';
import { useStore } from '../ui/use-store';
import type { SupportChatRoom } from './open-support-chat';
import { useOpenSupport } from './use-open-support';

const { useText } = textsOf('account');

/** The way to support, with the number of answers that wait there. */
export function SupportRow({ support }: { readonly support: SupportChatRoom }) {
  const { me: text, shell } = useText();
  const open = useOpenSupport(support);
  const [opening, setOpening] = useState(false);
  const unread = useStore(support.unreadCount);
  const available = support.isSupportEntryEnabled();

  return (
    <ListRow
      icon="chat"
      title={text.support}
      note={available ? text.supportNote : text.supportNotOpenYet}
      trailing={
        <>
          {opening && <Spinner size={20} />}
          {unread > 0 && (
            <>
              <CountBadge count={unread} />
              <SpokenOnly>{shell.attentionSpoken}</SpokenOnly>
            </>
          )}
        </>
      }
      data-testid="profile-support-entry"
      onClick={() => {
        setOpening(true);
        void open().finally(() => setOpening(false));
      }}
    />
  );
}
