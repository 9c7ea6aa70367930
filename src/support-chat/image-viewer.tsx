import { useCallback, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { useModal } from '../ui/modal';
import { Spinner } from '../ui/spinner';
import { useChat } from './chat-context';
import styles from './image-viewer.module.css';
import type { SupportChatAttachment } from './messages';
import { useFileAddress } from './use-file-address';

const { useText } = textsOf('support-chat');

interface ImageViewerProps {
  /** Null while it is closed. */
  readonly image: SupportChatAttachment | null;
  readonly onClose: () => void;
}

/** The whole picture. A press on it makes it large and small again, a press beside it closes it; fingers zoom as everywhere. */
export function ImageViewer({ image, onClose }: ImageViewerProps) {
  const { shell } = useText();
  const modal = useModal({ open: image !== null, onClose, dismissible: true });
  return (
    <dialog {...modal.props} className={styles.viewer} aria-label={image?.name}>
      {modal.shown && image && <WholeImage image={image} />}
      <IconButton icon="close" kind="filled" label={shell.close} className={styles.close} onClick={onClose} />
    </dialog>
  );
}

function WholeImage({ image }: { readonly image: SupportChatAttachment }) {
  const { attachments } = useChat();
  const [large, setLarge] = useState(false);
  const load = useCallback(() => attachments.loadAttachmentBytes(image), [attachments, image]);
  const address = useFileAddress(load);
  if (!address) return <Spinner size={40} className={styles.waiting} />;
  return (
    <button type="button" className={styles.picture} aria-pressed={large} onClick={() => setLarge(!large)}>
      <img src={address} alt={image.name} />
    </button>
  );
}
