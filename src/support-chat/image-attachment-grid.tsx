import { useCallback, useRef, useState } from 'react';
import { Spinner } from '../ui/spinner';
import { useChat } from './chat-context';
import styles from './image-attachment-grid.module.css';
import { ImageViewer } from './image-viewer';
import type { SupportChatAttachment } from './messages';
import { useFileAddress } from './use-file-address';

/** Wide enough for screens with three dots to a pixel. A single picture is shown larger. */
const tileSide = { single: 600, several: 288 };

export function ImageAttachmentGrid({ images }: { readonly images: readonly SupportChatAttachment[] }) {
  const [opened, setOpened] = useState<SupportChatAttachment | null>(null);
  return (
    <div className={styles.grid}>
      {images.map((image) => (
        <ImageAttachmentTile
          key={image.attachmentId}
          image={image}
          side={images.length === 1 ? tileSide.single : tileSide.several}
          onOpen={() => setOpened(image)}
        />
      ))}
      <ImageViewer image={opened} onClose={() => setOpened(null)} />
    </div>
  );
}

interface ImageAttachmentTileProps {
  readonly image: SupportChatAttachment;
  readonly side: number;
  readonly onOpen: () => void;
}

function ImageAttachmentTile({ image, side, onOpen }: ImageAttachmentTileProps) {
  const { attachments } = useChat();
  const tile = useRef<HTMLButtonElement>(null);
  const load = useCallback(() => attachments.loadThumbnailBytes(image, side), [attachments, image, side]);
  const address = useFileAddress(load, tile);
  return (
    <button ref={tile} type="button" className={styles.tile} aria-label={image.name} onClick={onOpen}>
      {address ? <img src={address} alt="" /> : <Spinner size={20} />}
    </button>
  );
}
