import { useEffect } from 'react';
import { textsOf } from '../l10n/use-text';
import { locationOf } from '../ui/addresses';
import { EmptyStateView } from '../ui/state-views';
import { LoadView } from '../ui/load-view';
import { PageFrame } from '../ui/page-frame';
import { useStore } from '../ui/use-store';
import { ChatComposerBar } from './chat-composer-bar';
import { MessageList } from './message-list';
import styles from './support-chat-page.module.css';
import type { SupportChatPageController } from './support-chat-page-controller';
import { supportErrorMessage } from './support-error-message';
import { hostAt, type HostPlace } from './support-hub-chat-host';

const { useText } = textsOf('support-chat');

interface SupportChatPageProps {
  readonly place: HostPlace;
  readonly initialText: string | undefined;
}

export function SupportChatPage({ place }: SupportChatPageProps) {
  const text = useText().supportChat;
  const { chat } = hostAt(place);
  useEffect(() => chat.enter(), [chat]);
  return (
    <PageFrame title={text.title} backTo={locationOf('me')} actions={<ConnectionDot chat={chat} />} fixed>
      <div className={styles.chat}>
        <LoadView
          loader={{ state: chat.history.newest.state, load: () => chat.startSupportChatPage() }}
          describe={supportErrorMessage}
        >
          {({ items }) => <Messages chat={chat} messages={items} />}
        </LoadView>
        <ChatComposerBar chat={chat} />
      </div>
    </PageFrame>
  );
}

interface MessagesProps {
  readonly chat: SupportChatPageController;
  readonly messages: Parameters<typeof MessageList>[0]['messages'];
}

function Messages({ chat, messages }: MessagesProps) {
  const text = useText().supportChat;
  const pending = useStore(chat.outgoing.pending).filter(({ arrivedAs }) => arrivedAs === null);
  if (messages.length > 0 || pending.length > 0) return <MessageList chat={chat} messages={messages} pending={pending} />;
  return (
    <div className={styles.empty}>
      <EmptyStateView
        icon="chat"
        message={
          <>
            <strong>{text.noMessagesYet}</strong>
            <br />
            {text.noMessagesNote}
          </>
        }
      />
    </div>
  );
}

function ConnectionDot({ chat }: { readonly chat: SupportChatPageController }) {
  const live = useStore(chat.updates.live);
  return <span className={styles.dot} data-live={live} />;
}
