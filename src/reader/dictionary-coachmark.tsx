import { useCallback, useContext, useEffect, useState } from 'react';
import type { Setting } from '../foundation/setting';
import { textsOf } from '../l10n/use-text';
import { IconButton } from '../ui/button';
import { OpenDialogs } from '../ui/modal';
import { Notice } from '../ui/notice';
import { useLowWindow } from '../ui/screen';

const { useText } = textsOf('reader');

/** Whether to tell that words can be tapped: in the first story that is opened on a device. */
export function useDictionaryCoachmark(
  seen: Setting<boolean>,
  active: boolean,
  wordTapped: boolean,
): readonly [shown: boolean, hide: () => void] {
  const [wanted, setWanted] = useState(() => !seen.get());
  // In a low window the picture and its sentence need all the height.
  const low = useLowWindow();
  const shown = wanted && !low;
  useEffect(() => {
    // If the device can't store this, the hint is shown again after the next start.
    if (shown && active) seen.change(true).catch(() => undefined);
  }, [shown, active, seen]);
  const hide = useCallback(() => setWanted(false), []);
  const dialogs = useContext(OpenDialogs);
  // Not before the panel of the word closes: the text would move up, and the second tap of a child would meet another one.
  useEffect(
    () => (wordTapped ? dialogs?.subscribe(() => void (dialogs.get().length === 0 && hide())) : undefined),
    [wordTapped, dialogs, hide],
  );
  return [shown, hide];
}

export function DictionaryCoachmark({ onClose }: { readonly onClose: () => void }) {
  const text = useText();
  return (
    <div data-testid="dictionary-coachmark">
      <Notice icon="dictionary" tone="sun" action={<IconButton icon="close" label={text.shell.gotIt} onClick={onClose} />}>
        {text.reader.tapWordNote}
      </Notice>
    </div>
  );
}
