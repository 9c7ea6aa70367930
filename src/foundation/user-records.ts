import { type Preferences, type PreferenceValue } from '../platform/preferences';
import type { UserFiles } from '../platform/user-files';

const ownerKey = 'fennostrada_records_owner_v1';
const listKey = 'fennostrada_user_records_v1';

/** What earlier versions kept of a user without listing it. */
const unlisted =
  /^fennostrada_(recent_books_v1|dictionary_search_history_v1|audio_taps_v1:.*|reading_boundaries_v1:.*|wordbook_v1|word_mastery_v2|learning_state_v1)$/;

/**
 * The records of whoever is signed in. They are listed as they are written, so that all of them are gone when the
 * session ends, also after the app was closed in the middle of it: no room has to remember what it kept. The user's
 * files go with them.
 */
export class UserRecords implements Preferences {
  readonly #device: Preferences;
  readonly #files: Pick<UserFiles, 'clear'>;

  constructor(device: Preferences, files: Pick<UserFiles, 'clear'>) {
    this.#device = device;
    this.#files = files;
  }

  /** Whose records these are; null while nobody's are there. */
  get owner(): string | null {
    const owner = this.#device.get(ownerKey);
    return typeof owner === 'string' ? owner : null;
  }

  get(key: string): PreferenceValue | undefined {
    return this.#device.get(key);
  }

  keys(): readonly string[] {
    const listed = this.#device.get(listKey);
    const older = this.#device.keys().filter((key) => unlisted.test(key));
    return [...new Set([...(Array.isArray(listed) ? (listed as readonly string[]) : []), ...older])];
  }

  set(key: string, value: PreferenceValue): Promise<boolean> {
    // The device writes in the order of the calls: no record is ever there without its line.
    if (!this.keys().includes(key)) void this.#device.set(listKey, [...this.keys(), key]);
    return this.#device.set(key, value);
  }

  remove(key: string): Promise<boolean> {
    return this.#device.remove(key);
  }

  /**
   * What the rooms of one user write to. Whatever they still want to keep when the records are gone, or another's,
   * is dropped: it would lie there for the next user.
   */
  of(userId: string): Preferences {
    const whileTheirs = (write: () => Promise<boolean>) => (this.owner === userId ? write() : Promise.resolve(true));
    return {
      get: (key) => this.get(key),
      keys: () => this.keys(),
      set: (key, value) => whileTheirs(() => this.set(key, value)),
      remove: (key) => whileTheirs(() => this.remove(key)),
    };
  }

  async begin(userId: string): Promise<void> {
    if (this.owner !== userId) await this.#device.set(ownerKey, userId);
  }

  /** Fails when something could not be removed: it must be gone before anybody else signs in. */
  async clear(): Promise<void> {
    const [removed] = await Promise.all([
      Promise.all([...this.keys(), listKey, ownerKey].map((key) => this.#device.remove(key))),
      this.#files.clear(),
    ]);
    if (removed.includes(false)) throw new Error('Records of the last user could not be removed');
  }
}

/** For rooms in which nobody is signed in: what lies on the device is somebody else's, and nothing of theirs stays. */
export function nobodysRecords(): Preferences {
  const values = new Map<string, PreferenceValue>();
  return {
    get: (key) => values.get(key),
    keys: () => [...values.keys()],
    async set(key, value) {
      values.set(key, value);
      return true;
    },
    async remove(key) {
      values.delete(key);
      return true;
    },
  };
}
