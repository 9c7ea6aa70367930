import type { ChangeEvent } from 'react';
import { textsOf } from '../l10n/use-text';
import { Icon, type IconName } from '../ui/icon';
import { useMessenger } from '../ui/messenger-view';
import styles from './attachment-actions-panel.module.css';
import { useChat } from './chat-context';
import { uploadComposerAttachment } from './composer-uploads';

const { useText } = textsOf('support-chat');

export function AttachmentActionsPanel({ onChosen }: { readonly onChosen: () => void }) {
  const text = useText().supportChat;
  const { hasCamera } = useChat();
  // On a computer all three buttons would open the same file chooser.
  const camera = hasCamera && matchMedia('(pointer: coarse)').matches;
  return (
    <div className={styles.panel} data-testid="attachment_actions_panel">
      {camera && (
        <Action name="camera" icon="camera" label={text.camera} accept="image/*" capture="environment" onChosen={onChosen} />
      )}
      <Action name="image" icon="image" label={text.photos} accept="image/*" onChosen={onChosen} />
      <Action name="file" icon="document" label={text.file} onChosen={onChosen} />
    </div>
  );
}

interface ActionProps {
  readonly name: string;
  readonly icon: IconName;
  readonly label: string;
  readonly accept?: string;
  readonly capture?: 'environment';
  readonly onChosen: () => void;
}

function Action({ name, icon, label, onChosen, ...source }: ActionProps) {
  const { outgoing } = useChat();
  const { showToast } = useMessenger();

  function choose(event: ChangeEvent<HTMLInputElement>): void {
    const [file] = event.target.files ?? [];
    if (!file) return;
    onChosen();
    void uploadComposerAttachment(outgoing, file, showToast);
  }

  return (
    <label className={styles.action} data-testid={`attachment_action_${name}`}>
      <input {...source} type="file" className={styles.chooser} onChange={choose} />
      <span className={styles.icon}>
        <Icon name={icon} size={26} />
      </span>
      {label}
    </label>
  );
}
