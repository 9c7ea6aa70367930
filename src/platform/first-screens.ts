import type { BrowserDatabase } from './browser-database';

/** What a page looked like, whole: its pictures and styles lie in it. */
export interface FirstScreen {
  readonly userId: string;
  /** The build that drew it. Another one has other styles, and perhaps other documents to agree to. */
  readonly app: string;
  /** What else its look depends on. */
  readonly device: string;
  readonly language: string;
  readonly fonts: string;
  readonly styles: string;
  readonly html: string;
}

/**
 * Pages of the user who is signed in, as they were last seen: the next start shows them before the app runs. They lie
 * where a page finds them at once, and from where they are gone at once.
 */
export interface FirstScreens {
  /** The newest few stay. `still` is asked in the last moment: a user who has left leaves nothing behind. */
  keep(location: string, screen: FirstScreen, still: () => boolean): Promise<void>;
  /** Also takes away the one that stands on the screen. Those of `exceptOf` stay. */
  clear(exceptOf?: string): void;
}

const most = 4;

const listKey = 'fennostrada_first_screens';
const prefix = 'fennostrada_first_screen:';

/** What can't be read is not there. */
function read(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

export const readFirstScreen = (location: string): FirstScreen | null => read(prefix + location) as FirstScreen | null;

export function browserFirstScreens(database: BrowserDatabase): FirstScreens {
  const readList = () => read(listKey) as { readonly userId: string; readonly locations: readonly string[] } | null;
  const clear = (exceptOf?: string) => {
    if (exceptOf !== undefined && readList()?.userId === exceptOf) return;
    document.getElementById('first-screen')?.remove();
    for (const key of storedKeys()) if (key === listKey || key.startsWith(prefix)) localStorage.removeItem(key);
  };
  return {
    async keep(location, screen, still) {
      const { userId } = screen;
      // Fails when another window has taken over, perhaps with another user. One that is about to waits for the end of
      // this transaction, however late this window wakes up in it.
      await database.transact('keys', 'readonly', () => {
        if (!still()) return;
        clear(userId);
        const others = readList()?.locations.filter((other) => other !== location) ?? [];
        for (const old of others.splice(most - 1)) localStorage.removeItem(prefix + old);
        localStorage.setItem(listKey, JSON.stringify({ userId, locations: [location, ...others] }));
        localStorage.setItem(prefix + location, JSON.stringify(screen));
      });
    },
    clear,
  };
}

/** A browser that keeps nothing here refuses even to be asked. */
function storedKeys(): readonly string[] {
  try {
    return Object.keys(localStorage);
  } catch {
    return [];
  }
}
