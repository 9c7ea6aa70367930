import { useState } from 'react';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import type { DialogFrame } from '../ui/dialog-place';
import { useMessenger } from '../ui/messenger-view';
import { TextField } from '../ui/text-field';
import { useSending } from '../ui/use-sending';
import { FormDialog } from './form-dialog';
import type { UserProfileApi } from './user-profile';

const { useText } = textsOf('account');

interface UsernameDialogProps extends DialogFrame {
  readonly userProfile: UserProfileApi;
  readonly username: string;
}

export function UsernameDialog({ userProfile, username, ...frame }: UsernameDialogProps) {
  const { profileEditor: text } = useText();
  const { showSnackMessage } = useMessenger();
  const [name, setName] = useState(username);
  const sending = useSending((error) => text.updateUsernameFailed({ error: describeErrorForUser(error) }));
  const wanted = name.trim();
  // Some signs take no room: a name of them alone would leave a hole on every page.
  const visible = /[^\p{C}\p{Z}]/u.test(wanted);
  return (
    <FormDialog
      {...frame}
      title={text.changeUsername}
      submitLabel={text.confirm}
      ready={visible && wanted !== username}
      sending={sending}
      onSubmit={async () => {
        await userProfile.updateUsername(wanted);
        showSnackMessage(text.usernameUpdated, { tone: 'success' });
      }}
    >
      <TextField
        label={text.username}
        placeholder={text.newUsernameHint}
        autoComplete="off"
        value={name}
        onChange={setName}
        error={sending.failure}
      />
    </FormDialog>
  );
}
