import { useText } from '../l10n/use-text';
import { useMessenger } from './messenger-view';
import { reload } from './reload';

/** For a button that starts the app again. Says so when there is no connection for it. */
export function useReload(): () => void {
  const { network } = useText();
  const { showToast } = useMessenger();
  return () =>
    void reload().then((reachable) => {
      if (!reachable) showToast(network.cannotConnect, { tone: 'error' });
    });
}
