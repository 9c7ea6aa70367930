import { useEffect, useRef } from 'react';
import { textsOf } from '../l10n/use-text';
import { LoadView } from '../ui/load-view';
import { Notice } from '../ui/notice';
import { NoticeStrip } from '../ui/notice-strip';
import { PageFrame } from '../ui/page-frame';
import { EmptyStateView } from '../ui/state-views';
import { useStore } from '../ui/use-store';
import { aboveKeyboard } from './above-keyboard';
import { ChatComposerBar } from './chat-composer-bar';
import { ChatContext, useChat } from './chat-context';
import { MessageList } from './message-list';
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
  const brought = useRef(initialText);
  useEffect(() => {
    void chat.readDraft(brought.current);
    // Only once: by the time that the page is shown again, the text may have been sent.
    brought.current = undefined;
  }, [chat]);
  useEffect(() => chat.enter(), [chat]);
  useEffect(() => {
    const end = new AbortController();
    addEventListener('blur', () => chat.focused.set(document.hasFocus()), { signal: end.signal });
    addEventListener('focus', () => chat.focused.set(true), { signal: end.signal });
    return () => {
      end.abort();
      chat.focused.set(true);
    };
  }, [chat]);
  return (
    <ChatContext value={chat}>
      <div ref={aboveKeyboard} className={styles.window}>
        <PageFrame title={text.title} actions={<ConnectionDot />} fixed>
          <div className={styles.chat}>
            {chat.floatingHints.length > 0 && (
              <div className={styles.hints}>
                <Notice tone="sun">{chat.floatingHints.join('\n')}</Notice>
              </div>
            )}
            <div className={styles.conversation}>
              <Conversation />
            </div>
            <ChatComposerBar />
          </div>
        </PageFrame>
      </div>
    </ChatContext>
  );
}

function Conversation() {
  const text = useText().supportChat;
  const chat = useChat();
  const { newest } = chat.history;
  const loading = useStore(newest.state, (history) => history.loading);
  const early = useStore(chat.history.early);
  const pending = useStore(chat.outgoing.pending).filter(({ file }) => file === null);
  return (
    <LoadView
      loader={newest}
      describe={supportErrorMessage}
      // What was just written can be seen, and tried again, even if nothing else could be loaded.
      failed={(failure) =>
        early.length + pending.length === 0 ? null : (
          <>
            <NoticeStrip messages={[supportErrorMessage(failure)]} busy={loading} onRetry={() => void newest.reload()} />
            <MessageList messages={early} pending={pending} />
          </>
        )
      }
    >
      {({ items }) =>
        items.length > 0 || pending.length > 0 ? (
          <MessageList messages={items} pending={pending} />
        ) : (
          <EmptyStateView icon="chat" title={text.noMessagesYet} message={text.noMessagesNote} />
        )
      }
    </LoadView>
  );
}

/** Green while answers arrive by themselves. */
function ConnectionDot() {
  const live = useStore(useChat().updates.live);
  return <span className={styles.dot} data-live={live} />;
}
