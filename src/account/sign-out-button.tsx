import { useState } from 'react';
import type { AuthState } from '../auth/auth-state';
import { describeErrorForUser } from '../foundation/api-errors';
import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';
import { useMessenger } from '../ui/messenger-view';
import { usePages } from '../ui/pages';

export function SignOutButton({ auth }: { readonly auth: Pick<AuthState, 'logout'> }) {
  const text = useText();
  const pages = usePages();
  const { showToast } = useMessenger();
  const [asking, setAsking] = useState(false);
  const [leaving, setLeaving] = useState(false);

  async function signOut(): Promise<void> {
    setLeaving(true);
    try {
      const result = await auth.logout();
      // This page is gone by now. Whoever signs in next begins with the books, not here.
      pages.go('/');
      showToast(result === 'revoked' ? text.me.signedOut : text.me.signedOutHereOnly);
    } catch (error) {
      showToast(describeErrorForUser(error), { tone: 'error' });
    } finally {
      setLeaving(false);
      setAsking(false);
    }
  }

  return (
    <>
      <Button kind="tonal" icon="sign-out" wide onClick={() => setAsking(true)}>
        {text.me.signOut}
      </Button>
      <Dialog
        open={asking}
        onClose={() => setAsking(false)}
        dismissible={!leaving}
        icon="sign-out"
        title={text.me.signOutQuestion}
        actions={
          <>
            <Button kind="text" disabled={leaving} onClick={() => setAsking(false)}>
              {text.shell.cancel}
            </Button>
            <Button tone="danger" busy={leaving} onClick={() => void signOut()}>
              {text.me.signOut}
            </Button>
          </>
        }
      >
        <p>{text.me.signOutNote}</p>
      </Dialog>
    </>
  );
}
