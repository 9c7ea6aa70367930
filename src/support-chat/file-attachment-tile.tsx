import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import { Spinner } from '../ui/spinner';
import { formatByteSize } from './attachment-kinds';
import styles from './attachment-tile.module.css';
import { useChat } from './chat-context';
import type { SupportChatAttachment } from './messages';
import { isCanceled } from './support-error-message';

const { useText } = textsOf('support-chat');

/** A press saves the file. */
export function FileAttachmentTile({ file }: { readonly file: SupportChatAttachment }) {
  const text = useText().supportChat;
  const chat = useChat();
  const { showToast } = useMessenger();
  const [loading, setLoading] = useState(false);

  async function share(): Promise<void> {
    if (loading) return;
    setLoading(true);
    try {
      await chat.downloadAndShareAttachment(file);
    } catch (error) {
      if (!isCanceled(error)) showToast(text.downloadFailed, { tone: 'error' });
    } finally {
      setLoading(false);
    }
  }

  return (
    <button type="button" className={styles.tile} aria-busy={loading} onClick={() => void share()}>
      <Icon name="document" size={24} />
      <span className={styles.texts}>
        <bdi className={styles.name}>{file.name}</bdi>
        <span className={styles.note}>{formatByteSize(file.sizeBytes)}</span>
      </span>
      {loading ? <Spinner size={20} /> : <Icon name="download" size={20} />}
    </button>
  );
}
