import { useEffect, useLayoutEffect, useRef } from 'react';
import { useChat } from './chat-context';
import type { SupportChatMessage } from './messages';
import type { PendingChatMessage } from './outgoing-messages';

/** So near the end somebody reads the newest messages, and follows them as they come. */
const nearEnd = 80;

/**
 * Keeps a list in its place that counts from its end. Whoever reads the newest messages follows them; whoever reads
 * further up keeps what they read where it is, whatever is added below.
 */
export function useChatScrolling(messages: readonly SupportChatMessage[], pending: readonly PendingChatMessage[]) {
  const { nearLatestEnd } = useChat();
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const last = useRef({ newest: messages[0], pending: pending.length });
  const scrollToLatest = () => {
    if (scroller.current) scroller.current.scrollTop = 0;
  };

  useEffect(() => {
    const [list, all] = [scroller.current, content.current];
    if (!list || !all) return undefined;
    let read: { readonly block: Element; readonly top: number } | null = null;
    const scrolled = () => {
      nearLatestEnd.set(list.scrollTop > -nearEnd);
      read = nearLatestEnd.get() ? null : blockInView(list, all);
    };
    const observer = new ResizeObserver(() => {
      if (nearLatestEnd.get()) list.scrollTop = 0;
      else if (read?.block.isConnected) list.scrollTop += read.block.getBoundingClientRect().top - read.top;
    });
    list.addEventListener('scroll', scrolled, { passive: true });
    observer.observe(all);
    return () => {
      nearLatestEnd.set(true);
      list.removeEventListener('scroll', scrolled);
      observer.disconnect();
    };
  }, [nearLatestEnd]);

  useLayoutEffect(() => {
    const before = last.current;
    const now = { newest: messages[0], pending: pending.length };
    last.current = now;
    // Whoever writes wants to see it, wherever they were reading.
    if (now.pending > before.pending || (now.newest !== before.newest && now.newest?.mine)) scrollToLatest();
  });

  return { scroller, content, scrollToLatest };
}

function blockInView(list: Element, content: Element) {
  const { top, height } = list.getBoundingClientRect();
  const middle = top + height / 2;
  for (const block of content.children) {
    const place = block.getBoundingClientRect();
    if (place.top <= middle && place.bottom > middle) return { block, top: place.top };
  }
  return null;
}
