/**
 * Notes of one word, kept from the moment they are made, even when the app is closed in that same moment. The screen
 * stands still for each of them: they are for the few things that nothing may undo.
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

/** A browser may refuse, or have no place left: then things go as if there were no marks. */
function attempt<T>(work: () => T): T | null {
  try {
    return work();
  } catch {
    return null;
  }
}
