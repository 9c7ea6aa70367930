import { useCallback } from 'react';
import { secondTap } from '../base/timing';
import { textsOf } from '../l10n/use-text';
import { useMessenger } from '../ui/messenger-view';

const { currentText } = textsOf('wordbook');

/** The last change. By it the second tap of a child is noticed and ignored: it would undo the change or remove the next word. */
let last = { word: '', inWordbook: true, at: -secondTap };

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
      const at = performance.now();
      if (at < last.at + secondTap && (word === last.word || !(inWordbook || last.inWordbook))) return;
      const text = currentText();
      const run = (wanted: boolean) => {
        last = { word, inWordbook: wanted, at: performance.now() };
        return change(wanted).catch(() => showToast(text.wordbook.updateFailed, { tone: 'error', replace: true }));
      };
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
