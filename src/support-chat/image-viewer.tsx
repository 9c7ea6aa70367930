import { useCallback } from 'react';
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { useModal } from '../ui/modal';
import { Spinner } from '../ui/spinner';
import { useChat } from './chat-context';
import styles from './image-viewer.module.css';
import type { SupportChatAttachment } from './messages';
import { useEnlarging } from './use-enlarging';
import { useFileAddress } from './use-file-address';

const { useText } = textsOf('support-chat');

interface ImageViewerProps {
  /** Null while it is closed. */
  readonly image: SupportChatAttachment | null;
  readonly onClose: () => void;
}

/** The whole picture. A press on it makes it large and small again, a press beside it closes it. */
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
  const load = useCallback(() => attachments.loadAttachmentBytes(image), [attachments, image]);
  const address = useFileAddress(load);
  return address ? <Picture address={address} name={image.name} /> : <Spinner size={40} className={styles.waiting} />;
}

function Picture({ address, name }: { readonly address: string; readonly name: string }) {
  const { picture, width, enlarge, shrink } = useEnlarging();
  const isLarge = width !== undefined;
  return (
    <button
      type="button"
      className={styles.picture}
      aria-pressed={isLarge}
      onClick={(event) => (isLarge ? shrink() : enlarge(2.5, event))}
    >
      <img ref={picture} src={address} alt={name} style={{ width }} />
    </button>
  );
}
