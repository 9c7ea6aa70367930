import { useCallback } from 'react';
import { textsOf } from '../l10n/use-text';
import { useMessenger } from '../ui/messenger-view';

const { currentText } = textsOf('wordbook');

/** Keeps a word or removes it, as `inWordbook` says. */
type ChangeWord = (inWordbook: boolean) => Promise<void>;

/**
 * For every button that keeps a word and removes it. After a removal, a message offers "Undo":
 *
 *     const changeWord = useWordChange();
 *     <Button onClick={() => changeWord('moon', !kept, (wanted) => store.captureWordToWordbook(state, wanted))}>
 */
export function useWordChange(): (word: string, inWordbook: boolean, change: ChangeWord) => void {
  const { showToast } = useMessenger();
  return useCallback(
    (word, inWordbook, change) => {
      const text = currentText();
      // That a word was removed is told on the next page, too. So is that it was not.
      const tone = inWordbook ? 'error' : 'plain';
      const run = (wanted: boolean) => change(wanted).catch(() => showToast(text.wordbook.updateFailed, { tone, replace: true }));
      void run(inWordbook);
      if (inWordbook) return;
      showToast(text.wordbook.removedWord({ word }), {
        replace: true,
        action: { label: text.shell.undo, run: () => void run(true) },
      });
    },
    [showToast],
  );
}
