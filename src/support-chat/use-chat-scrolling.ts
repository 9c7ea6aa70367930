import { useEffect, useLayoutEffect, useRef } from 'react';
import { smoothly } from '../ui/smoothly';
import { useChat } from './chat-context';
import type { SupportChatMessage } from './messages';
import type { PendingChatMessage } from './outgoing-messages';

/** Within this many pixels of the end the guardian is reading the newest messages, and the list follows new ones. */
const nearEnd = 80;

/**
 * Keeps the messages in place, in a list whose positions count from its end. While the guardian reads the newest ones, new
 * ones glide in from below. While the guardian reads older ones, those stay where they are.
 */
export function useChatScrolling(messages: readonly SupportChatMessage[], pending: readonly PendingChatMessage[]) {
  const { nearLatestEnd } = useChat();
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const last = useRef({ newest: messages[0], pending: pending.length, height: 0 });
  const glideIn = (distance: number) => {
    if (distance <= 0 || smoothly() === 'instant') return;
    content.current?.animate({ translate: [`0 ${distance}px`, '0'] }, { duration: 260, easing: 'ease-out' });
  };
  const scrollToLatest = () => {
    const list = scroller.current;
    if (!list) return;
    // Smooth scrolling would stop where messages first get their real height. So the list jumps, and only the last part glides.
    const way = Math.min(-list.scrollTop, list.clientHeight / 2);
    list.scrollTop = 0;
    glideIn(way);
  };

  useEffect(() => {
    const [list, all] = [scroller.current, content.current];
    if (!list || !all) return undefined;
    let read: { readonly block: Element; readonly top: number } | null = null;
    /** Where the list has put itself. By the time that it hears of this, another message may be there: nothing can be measured. */
    let corrected: number | null = null;
    const scrolled = () => {
      const isOwn = list.scrollTop === corrected;
      corrected = null;
      if (isOwn) return;
      nearLatestEnd.set(list.scrollTop > -nearEnd);
      read = nearLatestEnd.get() ? null : blockInView(list, all);
    };
    const observer = new ResizeObserver(() => {
      last.current.height = all.offsetHeight;
      if (nearLatestEnd.get()) list.scrollTop = 0;
      else if (read?.block.isConnected) {
        list.scrollTop += read.block.getBoundingClientRect().top - read.top;
        corrected = list.scrollTop;
      }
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
    const [list, before] = [scroller.current, last.current];
    const now = { newest: messages[0], pending: pending.length, height: content.current?.offsetHeight ?? 0 };
    last.current = now;
    const isNew = now.newest?.messageId !== before.newest?.messageId;
    const isWritten = now.pending > before.pending || (isNew && now.newest?.mine);
    if (!list || !(isNew || isWritten)) return;
    // The guardian should see their own new message, also if they were reading older ones.
    if (isWritten && !nearLatestEnd.get()) scrollToLatest();
    // Few messages stand at the top, and a new one moves none of them.
    else if (nearLatestEnd.get()) glideIn(Math.min(now.height - before.height, list.scrollHeight - list.clientHeight));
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
