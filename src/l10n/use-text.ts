import { use, useSyncExternalStore } from 'react';
import { currentText, hasTexts, loadTexts, watchTexts, type Area } from './texts';

/**
 * The texts of some areas, beside those that are always there:
 *
 *     const { useText } = textsOf('wordbook');
 *
 * A page loads them together with its script. Where one forgets that, it waits for them when it is shown.
 */
export function textsOf<Named extends Area>(...areas: readonly Named[]) {
  const current = () => currentText<Named>();
  let late: Promise<void> | undefined;
  function useText() {
    const text = useSyncExternalStore(watchTexts, current, current);
    if (!hasTexts(areas)) use((late ??= loadTexts(...areas)));
    return text;
  }
  return { useText, currentText: current };
}

/** The texts that are always there, in the language in effect: `text.shell.back`. Follows a change at once. */
export const { useText } = textsOf<'start'>();
