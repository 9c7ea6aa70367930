import { errorKind, StorageError } from '../base/errors';
import { anything, object, oneOf, readRecord, record } from '../base/json';
import type { Platform } from '../platform/platform';
import type { Preferences, PreferenceValue } from '../platform/preferences';
import { clearWidgetGrants } from './home-widgets';
import { logError } from './logger';
import type { ServiceRegion } from './region';
import type { InstallationCredentials } from './session-tokens';

const ownerKey = 'fennostrada_records_owner_v1';
const listKey = 'fennostrada_user_records_v1';
const unsentKey = 'fennostrada_unsent_v1';
/**
 * Followed by the region and the user. There a user's unsent work lies sealed between two sessions; the preferences have the
 * names of the files that wait with it.
 */
const asideKey = 'fennostrada_unsent_aside_v2';

const unsentWork = oneOf('answers', 'drafts', 'words', 'progress', 'messages');

/** What a user did that the service may not know yet. `progress` is what was heard and read aloud. */
export type UnsentWork = ReturnType<typeof unsentWork>;

/** By the keys of the records that hold it. */
const unsentNotes = record(unsentWork);

const unsentAside = object({ notes: unsentNotes, records: record(anything) });

/** What a session has left behind that the service doesn't know. */
export interface LeftWork {
  readonly unsent: readonly UnsentWork[];
  /** Whether it is still there after the app was closed. A full device can only keep it in memory. */
  readonly kept: boolean;
}

/** Where a device has something of a user, beside the preferences. */
type UserPlaces = Pick<Platform, 'userFiles' | 'firstScreens' | 'device' | 'host'>;

/** What earlier versions kept of a user without listing it. */
const unlisted =
  /^fennostrada_(recent_books_v1|dictionary_search_history_v1|audio_taps_v1:.*|reading_boundaries_v1:.*|wordbook_v1|word_mastery_v2|learning_state_v1)$/;

/**
 * The records of the user who is signed in. They are listed as they are written, so that all of them are gone when the
 * session ends, also after the app was closed in the middle of it: no room has to remember what it kept. The user's
 * files, first screens and widgets go with them. Only work that the service doesn't know yet waits, sealed, for its user to
 * sign in again, whoever else does meanwhile; and with it the files whose names begin with the key of its record.
 */
export class UserRecords implements Preferences {
  readonly #device: Preferences;
  readonly #platform: UserPlaces;
  readonly #sealed: InstallationCredentials;
  readonly #region: ServiceRegion;

  constructor(device: Preferences, platform: UserPlaces, sealed: InstallationCredentials, region: ServiceRegion = 'CN') {
    this.#device = device;
    this.#platform = platform;
    this.#sealed = sealed;
    this.#region = region;
  }

  /** Whose records these are; null while there are none. */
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

  /** Which work of this user a record holds that the service doesn't know yet; null for none. */
  noteUnsent(userId: string | null, key: string, work: UnsentWork | null): void {
    if (userId === null || this.owner !== userId) return;
    const { [key]: before = null, ...others } = this.#unsent;
    if (before === work) return;
    const notes = work === null ? others : { ...others, [key]: work };
    void (Object.keys(notes).length === 0 ? this.remove(unsentKey) : this.set(unsentKey, JSON.stringify(notes)));
  }

  /**
   * The records that the rooms of one user write to. What they write after the records are gone or belong to another user
   * is dropped. Otherwise the next user would find it.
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

  /** For a session that goes on: versions that wrote no owner kept only what belonged to the user who was signed in. */
  async adopt(userId: string): Promise<void> {
    if (this.owner === null) await this.#device.set(ownerKey, userId);
    else await this.begin(userId);
  }

  /** Brings back what was set aside for this user. Whatever another one has left goes first, as `vacate` does it. */
  async begin(userId: string): Promise<void> {
    if (this.owner === userId) return;
    await this.vacate();
    // What another installation has sealed can't be read any more.
    const sealed = await this.#sealed.readInstallationCredential(this.#asideOf(userId)).catch(() => null);
    const aside = readRecord(sealed, unsentAside);
    if (aside) {
      const restored = { ...aside.records, [unsentKey]: JSON.stringify(aside.notes) };
      const stored = await Promise.all(Object.entries(restored).map(([key, value]) => this.set(key, value as PreferenceValue)));
      if (stored.includes(false)) throw new StorageError('Unsent work could not be brought back');
    }
    await this.#device.set(ownerKey, userId);
    // This comes last, because the app can be killed between any two of these steps.
    if (aside) await this.#forgetAside(userId);
  }

  /** Makes room for another user or region. Fails rather than lose unsent work for which the device has no room elsewhere. */
  async vacate(): Promise<void> {
    await this.setAside();
    if (this.owner !== null) throw new StorageError('Unsent work of the last user could not be set aside');
  }

  /** Ends a session: removes everything but the unsent work. */
  async setAside(): Promise<LeftWork> {
    const { owner } = this;
    const notes = owner === null ? {} : this.#unsent;
    const unsent = [...new Set(Object.values(notes))];
    if (owner === null || unsent.length === 0 || (await this.#seal(owner, notes))) {
      await this.#remove();
      return { unsent, kept: true };
    }
    // A full device can't seal it. It stays where it is until its user returns, or there is room for it.
    const staying = [listKey, ownerKey, unsentKey, ...Object.keys(notes)];
    await this.#remove(staying);
    // What was refused before may fit now.
    const stored = await Promise.all(
      staying.map(async (key) => {
        const value = this.#device.get(key);
        return value === undefined || (await this.#device.set(key, value));
      }),
    );
    return { unsent, kept: !stored.includes(false) };
  }

  /** Removes everything of a user whose account is deleted, also if their session is over. */
  async clear(userId: string): Promise<void> {
    if (this.owner === userId) await this.#remove();
    const files = this.#device.get(this.#asideOf(userId)) as readonly string[] | undefined;
    if (files) await this.#platform.userFiles.delete(files);
    await this.#forgetAside(userId);
  }

  get #unsent(): Readonly<Record<string, UnsentWork>> {
    return readRecord(this.#device.get(unsentKey), unsentNotes) ?? {};
  }

  /** The same number names another user in another region. */
  #asideOf(userId: string): string {
    return `${asideKey}:${this.#region}:${userId}`;
  }

  async #seal(owner: string, notes: Readonly<Record<string, UnsentWork>>): Promise<boolean> {
    const keys = Object.keys(notes);
    const records = Object.fromEntries(keys.map((key) => [key, this.#device.get(key)]));
    const place = this.#asideOf(owner);
    try {
      const ofOthers = this.#filesAside(place);
      const names = await this.#platform.userFiles.names();
      const files = names.filter((name) => keys.some((key) => name.startsWith(key)) && !ofOthers.includes(name));
      if (files.length > 0 && !(await this.#device.set(place, files))) return false;
      await this.#sealed.writeInstallationCredential(place, JSON.stringify({ notes, records }));
      return true;
    } catch (error) {
      logError('UserRecords', `unsent work could not be set aside: ${errorKind(error)}`);
      return false;
    }
  }

  async #forgetAside(userId: string): Promise<void> {
    const place = this.#asideOf(userId);
    await this.#sealed.deleteInstallationCredential(place);
    await this.#device.remove(place);
  }

  /** All files that wait for a user to return. */
  #filesAside(exceptAt?: string): readonly string[] {
    const places = this.#device.keys().filter((key) => key.startsWith(asideKey) && key !== exceptAt);
    return places.flatMap((place) => this.#device.get(place) as readonly string[]);
  }

  /** Fails when something could not be removed: it must be gone before another user signs in. */
  async #remove(staying: readonly string[] = []): Promise<void> {
    const leaving = [ownerKey, ...this.keys(), listKey].filter((key) => !staying.includes(key));
    this.#platform.firstScreens.clear();
    void clearWidgetGrants(this.#platform);
    const [removed] = await Promise.all([
      // The owner is removed first. If the app is killed after that, the next start doesn't set an incomplete rest aside.
      Promise.all(leaving.map((key) => this.#device.remove(key))),
      this.#platform.userFiles.clear([...staying, ...this.#filesAside()]),
    ]);
    if (removed.includes(false)) throw new Error('Records of the last user could not be removed');
  }
}

/** For rooms without a user. Nothing is read from the device, where records may belong to others, and nothing is stored. */
export function recordsWithoutUser(): Preferences {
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
