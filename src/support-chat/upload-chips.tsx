import { useCallback } from 'react';
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { Icon } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import { ProgressBar } from '../ui/progress-bar';
import { useStore } from '../ui/use-store';
import { safeTypeOf } from './attachment-kinds';
import { useChat } from './chat-context';
import { sendComposerUpload } from './composer-uploads';
import type { PendingChatMessage } from './outgoing-messages';
import styles from './upload-chips.module.css';
import { useFileAddress } from './use-file-address';

const { useText } = textsOf('support-chat');

/** Files on their way to support, above the field for the next message. */
export function UploadChips() {
  const uploads = useStore(useChat().outgoing.pending).filter(({ file }) => file);
  if (uploads.length === 0) return null;
  return (
    <ul className={styles.strip}>
      {uploads.map((upload) => upload.file && <UploadChip key={upload.localId} upload={upload} file={upload.file} />)}
    </ul>
  );
}

interface UploadChipProps {
  readonly upload: PendingChatMessage;
  readonly file: File;
}

function UploadChip({ upload, file }: UploadChipProps) {
  const text = useText().supportChat;
  const { outgoing } = useChat();
  const { showToast } = useMessenger();
  const { localId, progress, state } = upload;
  return (
    <li className={styles.chip} data-state={state}>
      {safeTypeOf(file.type).startsWith('image/') ? <Preview file={file} /> : <Icon name="document" />}
      <span className={styles.texts}>
        <bdi className={styles.name}>{file.name}</bdi>
        {state !== 'failed' && <ProgressBar label={text.sending} value={progress} />}
      </span>
      {state === 'failed' && (
        <IconButton icon="refresh" label={text.retry} onClick={() => void sendComposerUpload(outgoing, localId, showToast)} />
      )}
      <IconButton icon="close" label={text.remove} disabled={state === 'sending'} onClick={() => outgoing.remove(localId)} />
    </li>
  );
}

function Preview({ file }: { readonly file: File }) {
  const load = useCallback(async () => file, [file]);
  const address = useFileAddress(load);
  return <span className={styles.preview}>{address && <img src={address} alt="" />}</span>;
}
