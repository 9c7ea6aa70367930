import { useEffect, useRef } from 'react';
import { useText } from '../l10n/use-text';
import { useMessenger } from './messenger-view';
import { canReload } from './reload';

/**
 * For a button that starts the app again. Says so when there is no connection for it. Nothing happens to a user who has gone on
 * before that is known.
 */
export function useReload(): () => void {
  const { network } = useText();
  const { showToast } = useMessenger();
  const seen = useRef(false);
  useEffect(() => {
    seen.current = true;
    return () => void (seen.current = false);
  }, []);
  return () =>
    void canReload().then((reachable) => {
      if (!seen.current) return;
      if (reachable) location.reload();
      else showToast(network.cannotConnect, { tone: 'error' });
    });
}
