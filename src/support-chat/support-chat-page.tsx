import { useEffect } from 'react';
import { textsOf } from '../l10n/use-text';
import { locationOf } from '../ui/addresses';
import { LoadView } from '../ui/load-view';
import { Notice } from '../ui/notice';
import { PageFrame } from '../ui/page-frame';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import { aboveKeyboard } from './above-keyboard';
import { ChatComposerBar } from './chat-composer-bar';
import { ChatContext, useChat } from './chat-context';
import { MessageList } from './message-list';
import type { SupportChatMessage } from './messages';
import styles from './support-chat-page.module.css';
import { supportErrorMessage } from './support-error-message';
import { hostAt, type HostPlace } from './support-hub-chat-host';

const { useText } = textsOf('support-chat');

interface SupportChatPageProps {
  readonly place: HostPlace;
  /** What the guardian comes to write about. */
  readonly initialText: string | undefined;
}

export function SupportChatPage({ place, initialText }: SupportChatPageProps) {
  const text = useText().supportChat;
  const { chat } = hostAt(place);
  useEffect(() => void chat.draft.readSupportDraft(initialText), [chat, initialText]);
  useEffect(() => chat.enter(), [chat]);
  const history = { state: chat.history.newest.state, load: () => chat.startSupportChatPage() };
  return (
    <ChatContext value={chat}>
      <div ref={aboveKeyboard} className={styles.window}>
        <PageFrame title={text.title} backTo={locationOf('me')} actions={<ConnectionDot />} fixed>
          <div className={styles.chat}>
            {chat.floatingHints.length > 0 && (
              <div className={styles.hints}>
                {chat.floatingHints.map((hint) => (
                  <Notice key={hint} tone="sun">
                    {hint}
                  </Notice>
                ))}
              </div>
            )}
            <div className={styles.conversation}>
              <LoadView loader={history} describe={supportErrorMessage}>
                {({ items }) => <Conversation messages={items} />}
              </LoadView>
            </div>
            <ChatComposerBar />
          </div>
        </PageFrame>
      </div>
    </ChatContext>
  );
}

function Conversation({ messages }: { readonly messages: readonly SupportChatMessage[] }) {
  const text = useText().supportChat;
  const pending = useStore(useChat().outgoing.pending).filter(({ arrivedAs }) => arrivedAs === null);
  if (messages.length > 0 || pending.length > 0) return <MessageList messages={messages} pending={pending} />;
  return <EmptyStateView icon="chat" title={text.noMessagesYet} message={text.noMessagesNote} />;
}

/** Green while answers arrive by themselves. */
function ConnectionDot() {
  const live = useStore(useChat().updates.live);
  return <span className={styles.dot} data-live={live} />;
}
