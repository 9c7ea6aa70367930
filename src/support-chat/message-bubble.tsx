import type { ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { classes } from '../ui/classes';
import { Icon } from '../ui/icon';
import { useStore } from '../ui/use-store';
import { isImageAttachment, isVoiceAttachment } from './attachment-kinds';
import { useChat } from './chat-context';
import { FileAttachmentTile } from './file-attachment-tile';
import { ImageAttachmentGrid } from './image-attachment-grid';
import styles from './message-bubble.module.css';
import { formatMessageTime } from './message-time';
import type { SupportChatAttachment, SupportChatMessage } from './messages';
import { QuotedReplyBlock } from './quoted-reply-block';
import { VoiceMessageTile } from './voice-message-tile';

const { useText } = textsOf('support-chat');

interface SupportMessageBubbleProps {
  readonly message: SupportChatMessage;
  readonly showTime: boolean;
  readonly onJump: (messageId: string) => void;
  /** Stands below the message and says that it is being sent, or that this failed. */
  readonly status?: ReactNode;
}

export function SupportMessageBubble({ message, showTime, onJump, status }: SupportMessageBubbleProps) {
  const text = useText().supportChat;
  const { mine, recalled, sentTime, senderName } = message;
  const time = showTime && (
    <time className={styles.time} dateTime={new Date(sentTime).toISOString()}>
      {formatMessageTime(sentTime, text)}
    </time>
  );
  if (recalled) {
    return (
      <>
        {time}
        <p className={styles.notice}>{mine ? text.youUnsent : text.otherUnsent}</p>
      </>
    );
  }
  return (
    <>
      {time}
      <div className={classes(styles.row, mine && styles.mine)}>
        <span className={styles.sender}>
          <span className={styles.avatar}>
            <Icon name={mine ? 'me' : 'headphones'} size={22} />
          </span>
          <span className={styles.name}>{senderName ?? (mine ? text.me : text.support)}</span>
        </span>
        <div className={styles.bubble}>
          <Content message={message} onJump={onJump} />
        </div>
      </div>
      {status}
    </>
  );
}

function Content({ message, onJump }: Pick<SupportMessageBubbleProps, 'message' | 'onJump'>) {
  const { content, attachments, replyTo } = message;
  const images = attachments.filter(isImageAttachment);
  const voices = attachments.filter((one) => !images.includes(one) && isVoiceAttachment(one));
  const files = attachments.filter((one) => !images.includes(one) && !voices.includes(one));
  return (
    <>
      {replyTo && <QuotedReplyBlock reply={replyTo} onJump={() => onJump(replyTo.messageId)} />}
      {images.length > 0 && (
        <div className={styles.images}>
          <ImageAttachmentGrid images={images} />
        </div>
      )}
      {voices.map((voice) => (
        <VoiceMessageTile key={voice.attachmentId} voice={voice} />
      ))}
      {voices[0] && <TranscribeButton voice={voices[0]} />}
      {files.map((file) => (
        <FileAttachmentTile key={file.attachmentId} file={file} />
      ))}
      {content.trim() !== '' && <p className={styles.text}>{content}</p>}
    </>
  );
}

/** For a voice message that can't be listened to now. */
function TranscribeButton({ voice }: { readonly voice: SupportChatAttachment }) {
  const text = useText().supportChat;
  const { features, transcripts } = useChat();
  const offered = useStore(features, ({ transcription }) => transcription);
  const transcript = useStore(transcripts.states, (states) => states.get(voice.attachmentId));
  if (!offered || transcript?.text?.trim()) return null;
  const pending = transcript?.status === 'pending';
  return (
    <Button
      kind="text"
      tone="secondary"
      size="small"
      icon="document"
      className={styles.transcribe}
      busy={pending}
      onClick={() => void transcripts.startAttachmentTranscription(voice.attachmentId)}
    >
      {pending ? text.transcribingAction : text.transcribe}
    </Button>
  );
}
