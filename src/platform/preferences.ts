export type PreferenceValue = string | number | boolean | readonly string[];

/**
 * Every small record of the app, read into memory once. Reads are immediate; a change is in memory at
 * once and written through in the order of the calls. The promise tells whether the store took it.
 */
export interface Preferences {
  get(key: string): PreferenceValue | undefined;
  keys(): readonly string[];
  set(key: string, value: PreferenceValue): Promise<boolean>;
  remove(key: string): Promise<boolean>;
}

/**
 * Gives the one snapshot that the whole app shares. Fails when the device refuses its storage; the next
 * call tries again.
 */
export type LoadPreferences = () => Promise<Preferences>;
