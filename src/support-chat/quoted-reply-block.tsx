import { useCallback, useRef } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { isImageAttachment, isVoiceAttachment } from './attachment-kinds';
import { useChat } from './chat-context';
import type { SupportChatAttachment, SupportReplyPreview } from './messages';
import styles from './quoted-reply-block.module.css';
import { useFileAddress } from './use-file-address';

const { useText } = textsOf('support-chat');

interface QuotedReplyBlockProps {
  readonly reply: SupportReplyPreview;
  readonly onJump: () => void;
}

/** The message that this one answers. A press leads to it. */
export function QuotedReplyBlock({ reply, onJump }: QuotedReplyBlockProps) {
  const text = useText().supportChat;
  const { mine, senderName, content, attachments } = reply;
  const image = attachments.find(isImageAttachment);
  const kind = attachments.some(isVoiceAttachment) ? text.voice : image ? text.image : text.attachment;
  return (
    <button type="button" className={styles.quote} onClick={onJump}>
      {image ? <QuotedImage image={image} count={attachments.length} /> : attachments.length > 0 && <Icon name="document" />}
      <span className={styles.texts}>
        <span className={styles.name}>{senderName ?? (mine ? text.me : text.otherPerson)}</span>
        <span className={styles.text}>{content.trim() || (attachments.length > 0 && kind)}</span>
      </span>
    </button>
  );
}

function QuotedImage({ image, count }: { readonly image: SupportChatAttachment; readonly count: number }) {
  const { attachments } = useChat();
  const place = useRef<HTMLSpanElement>(null);
  const load = useCallback(() => attachments.loadThumbnailBytes(image, 96), [attachments, image]);
  const address = useFileAddress(load, place);
  return (
    <span ref={place} className={styles.image}>
      {address && <img src={address} alt="" />}
      {count > 1 && <span className={styles.count}>×{count}</span>}
    </span>
  );
}
