import { useCallback } from 'react';
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { Icon } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import { ProgressBar } from '../ui/progress-bar';
import { useStore } from '../ui/use-store';
import { safeTypeOf } from './attachment-kinds';
import { useChat } from './chat-context';
import type { ComposerAttachmentUpload } from './composer-attachment-queue';
import styles from './upload-chips.module.css';
import { useFileAddress } from './use-file-address';

const { useText } = textsOf('support-chat');

/** Files on their way to support, above the field for the next message. */
export function UploadChips() {
  const uploads = useStore(useChat().uploads.uploads);
  if (uploads.length === 0) return null;
  return (
    <ul className={styles.strip}>
      {uploads.map((upload) => (
        <UploadChip key={upload.id} upload={upload} />
      ))}
    </ul>
  );
}

function UploadChip({ upload }: { readonly upload: ComposerAttachmentUpload }) {
  const text = useText().supportChat;
  const { uploads } = useChat();
  const { showToast } = useMessenger();
  const { id, file, progress, state } = upload;
  return (
    <li className={styles.chip} data-state={state}>
      {safeTypeOf(file.type).startsWith('image/') ? <Preview file={file} /> : <Icon name="document" />}
      <span className={styles.texts}>
        <bdi className={styles.name}>{file.name}</bdi>
        {state !== 'failed' && <ProgressBar label={text.sending} value={progress} />}
      </span>
      {state === 'failed' && (
        <IconButton icon="refresh" label={text.retry} onClick={() => void uploads.retryComposerUpload(id, showToast)} />
      )}
      <IconButton
        icon="close"
        label={text.remove}
        disabled={state === 'sending'}
        onClick={() => uploads.removeComposerUpload(id)}
      />
    </li>
  );
}

function Preview({ file }: { readonly file: File }) {
  const load = useCallback(async () => file, [file]);
  const address = useFileAddress(load);
  return <span className={styles.preview}>{address && <img src={address} alt="" />}</span>;
}
