import type { BrowserDatabase } from './browser-database';

/** What a page looked like, whole: its pictures and styles lie in it. */
export interface FirstScreen {
  /** The build that drew it. Another one has other styles, and perhaps other documents to agree to. */
  readonly app: string;
  /** What else its look depends on. */
  readonly device: string;
  readonly language: string;
  readonly fonts: string;
  readonly styles: readonly string[];
  readonly html: string;
}

/**
 * Pages of whoever is signed in, as they were last seen: the next start shows them before the app runs. They lie
 * where a page finds them at once, and from where they are gone at once.
 */
export interface FirstScreens {
  /** The newest few stay. `still` is asked in the last moment: whoever has left leaves nothing behind. */
  keep(location: string, screen: FirstScreen, still: () => boolean): Promise<void>;
  clear(): void;
}

const most = 4;

const listKey = 'fennostrada_first_screens';
const keyOf = (location: string) => `fennostrada_first_screen:${location}`;
const kept = () => JSON.parse(localStorage.getItem(listKey) ?? '[]') as readonly string[];

export const readFirstScreen = (location: string): FirstScreen | null =>
  JSON.parse(localStorage.getItem(keyOf(location)) ?? 'null') as FirstScreen | null;

export function browserFirstScreens(database: BrowserDatabase): FirstScreens {
  return {
    async keep(location, screen, still) {
      // Fails when another window has taken over, perhaps with another user.
      await database.transact('keys', 'readonly', () => undefined);
      if (!still()) return;
      const locations = [location, ...kept().filter((other) => other !== location)];
      for (const old of locations.splice(most)) localStorage.removeItem(keyOf(old));
      // None is ever there without its line.
      localStorage.setItem(listKey, JSON.stringify(locations));
      localStorage.setItem(keyOf(location), JSON.stringify(screen));
    },
    clear() {
      for (const location of kept()) localStorage.removeItem(keyOf(location));
      localStorage.removeItem(listKey);
    },
  };
}
