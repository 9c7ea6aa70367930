/**
 * Flags that are stored at once, even when the app is closed in the same moment. Storing one blocks the screen, so they are
 * only for the few steps that must not be undone.
 */
export interface Marks {
  has(name: string): boolean;
  add(name: string): unknown;
  delete(name: string): unknown;
}

export const browserMarks: Marks = {
  has: (name) => attempt(() => localStorage.getItem(name)) !== null,
  add: (name) => attempt(() => localStorage.setItem(name, '')),
  delete: (name) => attempt(() => localStorage.removeItem(name)),
};

/** A browser may refuse to store anything, or have no space left. The app then works as if there were no marks. */
function attempt<T>(work: () => T): T | null {
  try {
    return work();
  } catch {
    return null;
  }
}
