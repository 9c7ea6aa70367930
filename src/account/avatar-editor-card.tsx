import { useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { BottomSheet } from '../ui/bottom-sheet';
import { Button } from '../ui/button';
import { Card } from '../ui/card';
import { chooseFile } from '../ui/choose-file';
import { Failure } from '../ui/failure';
import { Icon } from '../ui/icon';
import { ListCard, ListRow } from '../ui/list-row';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import { Picture } from '../ui/picture';
import { scaledPicture } from '../ui/scaled-picture';
import type { Sending } from '../ui/use-sending';
import styles from './avatar-editor-card.module.css';
import type { UserProfileApi } from './user-profile';

const { useText } = textsOf('account');

/** In pixels. The service shows it no larger than this. */
const side = 512;

interface PickedAvatar {
  readonly picture: Blob;
  readonly name: string;
  readonly address: string;
}

interface AvatarEditorCardProps {
  readonly userProfile: UserProfileApi;
  readonly avatarUrl: string | null;
  /** Whether the device can take a photo for this. */
  readonly camera: boolean;
  readonly sending: Sending;
}

/** The guardian's picture. A new one is shown first, and sent when the guardian says so. */
export function AvatarEditorCard({ userProfile, avatarUrl, camera, sending }: AvatarEditorCardProps) {
  const { profileEditor: text } = useText();
  const pages = usePages();
  const { showSnackMessage } = useMessenger();
  const [choosing, setChoosing] = useState(false);
  const [chosen, setChosen] = useState<PickedAvatar | null>(null);

  async function choose(photo: boolean): Promise<void> {
    setChoosing(false);
    sending.forgetFailure();
    const file = await chooseFile({ kind: 'image/*', camera: photo });
    if (!file) return;
    if (file.size === 0) return showSnackMessage(text.selectImageFailed({ error: text.emptyImage }), { tone: 'error' });
    try {
      const picture = await scaledPicture(file, side);
      const address = URL.createObjectURL(picture);
      pages.closed.addEventListener('abort', () => URL.revokeObjectURL(address));
      // The picture has become a JPEG, whatever it was before.
      setChosen({ picture, name: `${file.name.replace(/\.\w+$/, '').trim() || 'avatar'}.jpg`, address });
    } catch {
      showSnackMessage(text.notAPicture, { tone: 'error', duration: 4000 });
    }
  }

  const upload = ({ picture, name }: PickedAvatar) =>
    sending.send(async () => {
      await userProfile.uploadAvatar(picture, name);
      setChosen(null);
      showSnackMessage(text.photoUpdated, { tone: 'success' });
    });

  return (
    <Card tone="teal" className={styles.card}>
      <button type="button" className={styles.change} disabled={sending.busy} onClick={() => setChoosing(true)}>
        <span className={styles.frame}>
          <Picture address={chosen?.address ?? avatarUrl} icon="me" className={styles.picture} />
          <span className={styles.camera}>
            <Icon name="camera" size={18} />
          </span>
        </span>
        <span>{text.changePhotoNote}</span>
      </button>
      {chosen && (
        <Button icon="send" busy={sending.busy} onClick={() => void upload(chosen)}>
          {text.uploadPhoto}
        </Button>
      )}
      <Failure>{sending.failure}</Failure>
      <BottomSheet
        open={choosing}
        onClose={() => setChoosing(false)}
        title={text.uploadPhoto}
        action={
          <Button kind="text" icon="close" wide onClick={() => setChoosing(false)}>
            {text.cancel}
          </Button>
        }
      >
        <ListCard>
          {camera && <ListRow icon="camera" title={text.takePhoto} onClick={() => void choose(true)} />}
          <ListRow icon="image" title={text.chooseFromLibrary} onClick={() => void choose(false)} />
        </ListCard>
      </BottomSheet>
    </Card>
  );
}
