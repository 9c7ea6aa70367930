import { useState } from 'react';
import type { AuthState } from '../auth/auth-state';
import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import type { SupportChatRoom } from '../support-chat/open-support-chat';
import { Button } from '../ui/button';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';
import styles from './sign-out-button.module.css';

const { useText } = textsOf('account');

interface SignOutButtonProps {
  readonly auth: Pick<AuthState, 'logout'>;
  readonly support: Pick<SupportChatRoom, 'hasFilesToLose'>;
}

/** Small and apart: a child who taps it needs the guardian's phone to get back in. */
export function SignOutButton({ auth, support }: SignOutButtonProps) {
  const { me } = useText();
  const pages = usePages();
  const { showToast } = useMessenger();
  const [leaving, setLeaving] = useState(false);

  async function signOut(): Promise<void> {
    setLeaving(true);
    try {
      const goodbye = auth.logout();
      // The next user begins with the books, not here. At once: the next sign-in may begin before the sign-out is over.
      pages.go('bookshelf');
      const { revoked, unsent, kept } = await goodbye;
      const work = unsent.map((kind) => me.unsentWork[kind]).join(' · ');
      const left = [
        work && (kept ? me.signedOutUnsent({ work }) : me.signedOutNoRoom({ work })),
        support.hasFilesToLose() && me.signedOutFilesLost,
      ].filter(Boolean);
      if (left.length > 0) showToast(left.join(' '), { duration: left.length * 8_000 });
      else if (!revoked) showToast(me.signedOutHereOnly);
    } catch (error) {
      showToast(describeErrorForUser(error));
    } finally {
      setLeaving(false);
    }
  }

  return (
    <Button kind="text" size="small" icon="sign-out" className={styles.signOut} busy={leaving} onClick={() => void signOut()}>
      {me.signOut}
    </Button>
  );
}
