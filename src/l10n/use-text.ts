import { useSyncExternalStore } from 'react';
import { currentText, watchTexts, type Texts } from './texts';

/** The texts of the language in effect: `text.bookshelf.bookCount({ count })`. Follows a change at once. */
export function useText(): Texts {
  return useSyncExternalStore(watchTexts, currentText, currentText);
}
