import { ifReadable, type Reader } from '../base/json';
import { Store, type Observable } from '../base/store';
import type { Preferences, PreferenceValue } from '../platform/preferences';
import { storePreference } from './stored-preference';

/**
 * One choice of the user that lasts. In `core.records` it goes with its user, in `core.preferences` it stays on the
 * device:
 *
 *     const keySounds = new Setting(core.records, 'fennostrada_key_sounds_v1', flag, true);
 */
export class Setting<T extends PreferenceValue> implements Observable<T> {
  readonly #records: Preferences;
  readonly #key: string;
  readonly #value: Store<T>;

  /** `otherwise` holds until something is chosen, and for a record that can't be read. */
  constructor(records: Preferences, key: string, read: Reader<T>, otherwise: T) {
    this.#records = records;
    this.#key = key;
    this.#value = new Store(ifReadable(read)(records.get(key)) ?? otherwise);
  }

  readonly get = (): T => this.#value.get();

  readonly subscribe = (listener: () => void): (() => void) => this.#value.subscribe(listener);

  /** Holds at once. Fails when the device can't keep it: then it holds until the app is closed. */
  async change(value: T): Promise<void> {
    this.#value.set(value);
    await storePreference(this.#records, this.#key, value, `${this.#key} could not be saved`);
  }
}
