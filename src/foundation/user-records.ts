import { errorKind, StorageError } from '../base/errors';
import { anything, object, oneOf, readRecord, record, text } from '../base/json';
import { type Preferences, type PreferenceValue } from '../platform/preferences';
import type { UserFiles } from '../platform/user-files';
import { logError } from './logger';
import type { ServiceRegion } from './region';
import type { InstallationCredentials } from './session-tokens';

const ownerKey = 'fennostrada_records_owner_v1';
const listKey = 'fennostrada_user_records_v1';
const unsentKey = 'fennostrada_unsent_v1';
/** Where a user's unsent work lies sealed between two sessions. */
const asideKey = 'fennostrada_unsent_aside_v1';

const unsentWork = oneOf('answers', 'drafts', 'words', 'progress', 'messages');

/** What a user did that the service may not know yet. `progress` is what was heard and read aloud. */
export type UnsentWork = ReturnType<typeof unsentWork>;

/** By the keys of the records that hold it. */
const unsentNotes = record(unsentWork);

/** The same number names another user in another region. */
const unsentAside = object({ region: text, owner: text, notes: unsentNotes, records: record(anything) });

/** What a session has left behind that the service doesn't know. */
export interface LeftWork {
  readonly unsent: readonly UnsentWork[];
  /** Whether it is still there after the app was closed. A full device can only keep it in memory. */
  readonly kept: boolean;
}

/** What earlier versions kept of a user without listing it. */
const unlisted =
  /^fennostrada_(recent_books_v1|dictionary_search_history_v1|audio_taps_v1:.*|reading_boundaries_v1:.*|wordbook_v1|word_mastery_v2|learning_state_v1)$/;

/**
 * The records of the user who is signed in. They are listed as they are written, so that all of them are gone when the
 * session ends, also after the app was closed in the middle of it: no room has to remember what it kept. The user's
 * files go with them. Only work that the service doesn't know yet waits, sealed, for its user to sign in again, and with it
 * the files whose names begin with the key of its record.
 */
export class UserRecords implements Preferences {
  readonly #device: Preferences;
  readonly #files: Pick<UserFiles, 'clear'>;
  readonly #sealed: InstallationCredentials;
  readonly #region: ServiceRegion;

  constructor(
    device: Preferences,
    files: Pick<UserFiles, 'clear'>,
    sealed: InstallationCredentials,
    region: ServiceRegion = 'CN',
  ) {
    this.#device = device;
    this.#files = files;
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

  /** Removes another user's records and unsent work. Then brings back what was set aside for this user. */
  async begin(userId: string): Promise<void> {
    if (this.owner === userId) return;
    const aside = await this.#readAside();
    const theirs = aside?.region === this.#region && aside.owner === userId ? aside : null;
    await this.#remove([], Object.keys(theirs?.notes ?? {}));
    if (theirs) {
      const restored = { ...theirs.records, [unsentKey]: JSON.stringify(theirs.notes) };
      const stored = await Promise.all(Object.entries(restored).map(([key, value]) => this.set(key, value as PreferenceValue)));
      if (stored.includes(false)) throw new StorageError('Unsent work could not be brought back');
    }
    await this.#device.set(ownerKey, userId);
    // This comes last, because the app can be killed between any two of these steps.
    await this.#sealed.deleteInstallationCredential(asideKey);
  }

  /** Ends a session: removes everything but the unsent work. */
  async setAside(): Promise<LeftWork> {
    const { owner } = this;
    const notes = this.#unsent;
    const unsent = owner === null ? [] : [...new Set(Object.values(notes))];
    if (owner === null || unsent.length === 0 || (await this.#seal(owner, notes))) {
      // Without an owner, this is a later start: the files belong to what was set aside before.
      const waiting = owner === null ? (await this.#readAside())?.notes : notes;
      await this.#remove([], Object.keys(waiting ?? {}));
      return { unsent, kept: true };
    }
    // A full device can't seal it. It stays where it is until its user returns, another one signs in, or a later start seals it.
    const staying = [listKey, ownerKey, unsentKey, ...Object.keys(notes)];
    await this.#remove(staying, Object.keys(notes));
    // What was refused before may fit now.
    const stored = await Promise.all(
      staying.map(async (key) => {
        const value = this.#device.get(key);
        return value === undefined || (await this.#device.set(key, value));
      }),
    );
    return { unsent, kept: !stored.includes(false) };
  }

  /** Removes everything, for an account that is deleted. */
  async clear(): Promise<void> {
    await Promise.all([this.#remove(), this.#sealed.deleteInstallationCredential(asideKey)]);
  }

  get #unsent(): Readonly<Record<string, UnsentWork>> {
    return readRecord(this.#device.get(unsentKey), unsentNotes) ?? {};
  }

  async #seal(owner: string, notes: Readonly<Record<string, UnsentWork>>): Promise<boolean> {
    const records = Object.fromEntries(Object.keys(notes).map((key) => [key, this.#device.get(key)]));
    try {
      await this.#sealed.writeInstallationCredential(asideKey, JSON.stringify({ region: this.#region, owner, notes, records }));
      return true;
    } catch (error) {
      logError('UserRecords', `unsent work could not be set aside: ${errorKind(error)}`);
      return false;
    }
  }

  async #readAside() {
    // What another installation has sealed can't be read any more.
    const aside = await this.#sealed.readInstallationCredential(asideKey).catch(() => null);
    return readRecord(aside, unsentAside);
  }

  /** Fails when something could not be removed: it must be gone before another user signs in. */
  async #remove(except: readonly string[] = [], filesOf: readonly string[] = []): Promise<void> {
    const leaving = [ownerKey, ...this.keys(), listKey].filter((key) => !except.includes(key));
    const [removed] = await Promise.all([
      // The owner is removed first. If the app is killed after that, the next start doesn't set an incomplete rest aside.
      Promise.all(leaving.map((key) => this.#device.remove(key))),
      this.#files.clear(filesOf),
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
