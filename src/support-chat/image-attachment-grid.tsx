import { useCallback, useRef, useState } from 'react';
import { Spinner } from '../ui/spinner';
import { useChat } from './chat-context';
import styles from './image-attachment-grid.module.css';
import { ImageViewer } from './image-viewer';
import type { SupportChatAttachment } from './messages';
import { useFileAddress } from './use-file-address';

/** Wide enough for screens with three dots to a pixel. */
const tileSide = 288;

export function ImageAttachmentGrid({ images }: { readonly images: readonly SupportChatAttachment[] }) {
  const [opened, setOpened] = useState<SupportChatAttachment | null>(null);
  return (
    <div className={styles.grid}>
      {images.map((image) => (
        <ImageAttachmentTile key={image.attachmentId} image={image} onOpen={() => setOpened(image)} />
      ))}
      <ImageViewer image={opened} onClose={() => setOpened(null)} />
    </div>
  );
}

interface ImageAttachmentTileProps {
  readonly image: SupportChatAttachment;
  readonly onOpen: () => void;
}

function ImageAttachmentTile({ image, onOpen }: ImageAttachmentTileProps) {
  const { attachments } = useChat();
  const tile = useRef<HTMLButtonElement>(null);
  const load = useCallback(() => attachments.loadThumbnailBytes(image, tileSide), [attachments, image]);
  const address = useFileAddress(load, tile);
  return (
    <button ref={tile} type="button" className={styles.tile} aria-label={image.name} onClick={onOpen}>
      {address ? <img src={address} alt="" /> : <Spinner size={20} />}
    </button>
  );
}
