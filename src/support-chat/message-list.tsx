import { memo, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { MorePagesView } from '../ui/more-pages-view';
import { useStore } from '../ui/use-store';
import { blocksOf } from './message-blocks';
import { RecalledMessage, SupportMessageBubble } from './message-bubble';
import styles from './message-list.module.css';
import { timeLabelWanted } from './message-time';
import type { SupportChatMessage } from './messages';
import type { PendingChatMessage } from './outgoing-messages';
import type { SupportChatPageController } from './support-chat-page-controller';
import { supportErrorMessage } from './support-error-message';

const { useText } = textsOf('support-chat');

/** So near the end somebody reads the newest messages, and follows them as they come. */
const nearEnd = 80;

interface MessageListProps {
  readonly chat: SupportChatPageController;
  readonly messages: readonly SupportChatMessage[];
  readonly pending: readonly PendingChatMessage[];
}

/** The newest message stands at the bottom, and everything is measured from there: what is added on top moves nothing. */
export function MessageList({ chat, messages, pending }: MessageListProps) {
  const text = useText().supportChat;
  const unseen = useStore(chat.unseen);
  const blocks = useMemo(() => blocksOf(messages), [messages]);
  const { scroller, content, scrollToLatest } = useScrolling(chat, messages, pending);
  return (
    <div className={styles.area}>
      <div ref={scroller} className={styles.scroller} role="log" aria-label={text.title}>
        <div ref={content} className={styles.messages}>
          <MorePagesView pages={chat.history.older} describe={supportErrorMessage} />
          {blocks.map((block, index) => (
            <MessageBlock key={block[0]?.messageId} messages={block} nextSentTime={blocks[index + 1]?.[0]?.sentTime ?? null} />
          ))}
          {pending.map((message) => (
            <PendingBubble
              key={message.localId}
              message={message}
              onRetry={() => void chat.outgoing.retryPendingMessage(message.localId)}
            />
          ))}
        </div>
      </div>
      {unseen > 0 && (
        <button
          type="button"
          className={styles.unseen}
          onClick={() => {
            scrollToLatest();
            void chat.markConversationRead();
          }}
        >
          <Icon name="chevron-down" size={18} />
          {text.newMessages({ count: unseen })}
        </button>
      )}
    </div>
  );
}

interface MessageBlockProps {
  readonly messages: readonly SupportChatMessage[];
  /** Of the message that follows on the last one here. */
  readonly nextSentTime: number | null;
}

const MessageBlock = memo(
  function MessageBlock({ messages, nextSentTime }: MessageBlockProps) {
    return (
      <div className={styles.block}>
        {messages.map((message, index) => {
          const showTime = timeLabelWanted(message.sentTime, messages[index + 1]?.sentTime ?? nextSentTime);
          const Message = message.recalled ? RecalledMessage : SupportMessageBubble;
          return (
            <article key={message.messageId} className={styles.message}>
              <Message {...message} showTime={showTime} />
            </article>
          );
        })}
      </div>
    );
  },
  (before, now) =>
    before.nextSentTime === now.nextSentTime &&
    before.messages.length === now.messages.length &&
    before.messages.every((message, index) => message === now.messages[index]),
);

interface PendingBubbleProps {
  readonly message: PendingChatMessage;
  readonly onRetry: () => void;
}

function PendingBubble({ message: { content, createdTime, status, error }, onRetry }: PendingBubbleProps) {
  const text = useText().supportChat;
  return (
    <article className={styles.message}>
      <SupportMessageBubble
        mine
        senderName={null}
        content={content}
        sentTime={createdTime}
        showTime
        status={
          status === 'sending' ? (
            <span className={styles.status}>{text.sending}</span>
          ) : (
            <button type="button" className={styles.failed} onClick={onRetry}>
              <Icon name="warning" size={18} />
              {error === null ? text.sendFailedTapToRetry : text.sendFailed({ error: supportErrorMessage(error) })}
            </button>
          )
        }
      />
    </article>
  );
}

function useScrolling(
  chat: SupportChatPageController,
  messages: readonly SupportChatMessage[],
  pending: readonly PendingChatMessage[],
) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const last = useRef({ height: 0, oldest: messages.at(-1), sent: pending.length });

  const scrollToLatest = () => scroller.current?.scrollTo({ top: 0, behavior: 'smooth' });

  useEffect(() => {
    const element = scroller.current;
    const look = () => chat.nearLatestEnd.set(isNearEnd(element));
    element?.addEventListener('scroll', look, { passive: true });
    return () => {
      chat.nearLatestEnd.set(true);
      element?.removeEventListener('scroll', look);
    };
  }, [chat]);

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element || !content.current) return;
    const height = content.current.offsetHeight;
    const { current: before } = last;
    last.current = { height, oldest: messages.at(-1), sent: pending.length };
    if (pending.length > before.sent || isNearEnd(element)) scrollToLatest();
    // Somebody reads further up: what they read stays where it is.
    else if (before.oldest === messages.at(-1)) element.scrollTop -= height - before.height;
  });

  return { scroller, content, scrollToLatest };
}

function isNearEnd(scroller: HTMLElement | null): boolean {
  return (scroller?.scrollTop ?? 0) > -nearEnd;
}
