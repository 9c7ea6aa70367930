import {
  anything,
  flag,
  integer,
  isJsonObject,
  object,
  optional,
  orElse,
  parseJson,
  record,
  text,
  writeJson,
  type JsonObject,
  type Read,
} from '../base/json';
import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import { ageOf, withTimeout } from '../base/timing';
import type { Lifecycle } from '../platform/lifecycle';
import type { Preferences } from '../platform/preferences';
import type { ApiAnswer, ApiRequests } from './api';
import { readPreferenceString } from './stored-preference';

const readItem = object({ value: anything, type: orElse(text, 'STRING'), gray: optional(flag) });

/** One answer of the service, which is also the form of the copy on the device. */
const readBundle = object({
  configs: orElse(record(readItem), {}),
  version: orElse(text, ''),
  /** Seconds for which the values count as fresh. */
  ttl: orElse(integer, 600),
  etag: orElse(text, ''),
});

type RemoteConfigBundle = Read<typeof readBundle>;

const emptyBundle = readBundle({});
const defaultTtl = 60;
const failurePause = 30_000;

/** How often it is looked whether the values have grown old. */
const lookPeriod = 10_000;

/** How long the start of the app waits for fresh values. */
const freshValuesWaitMs = 3000;

type RemoteConfigRefreshResult =
  | { readonly outcome: 'network' | 'notModified' }
  | { readonly outcome: 'failed'; readonly error: unknown };

/** Switches, texts and settings from the service. Reading is only reading: the store keeps itself fresh. */
export class RemoteConfigStore {
  readonly #api: ApiRequests;
  readonly #preferences: Preferences;
  readonly #cacheKey: string;
  readonly #fetchTimeKey: string;
  readonly #bundle = new Store<RemoteConfigBundle>(emptyBundle);
  readonly #refresh = new SingleFlight<RemoteConfigRefreshResult>();
  #fetchedAt = -Infinity;
  #failedAt = -Infinity;

  /** `storagePrefix` keeps the copies of different regions and services apart. */
  constructor(api: ApiRequests, preferences: Preferences, storagePrefix: string) {
    this.#api = api;
    this.#preferences = preferences;
    this.#cacheKey = `${storagePrefix}_cache`;
    this.#fetchTimeKey = `${storagePrefix}_fetch_time`;
  }

  /** Notifies whenever new values have arrived. */
  get remoteConfigNotifier(): Observable<RemoteConfigBundle> {
    return this.#bundle;
  }

  /** Takes the copy on the device and fetches fresh values, for which it waits a moment but not longer. */
  async initializeRemoteConfig(): Promise<void> {
    this.#restore();
    await withTimeout(this.refreshRemoteConfig(), freshValuesWaitMs).catch(() => undefined);
  }

  /** Resolves when the fetch that is under way has ended, well or badly. */
  async awaitInitialRemoteConfig(): Promise<void> {
    await this.#refresh.running;
  }

  refreshRemoteConfig(): Promise<RemoteConfigRefreshResult> {
    return this.#refresh.join(async () => {
      try {
        const outcome = await this.#fetch();
        this.#failedAt = -Infinity;
        return { outcome };
      } catch (error) {
        this.#failedAt = Date.now();
        return { outcome: 'failed', error };
      }
    });
  }

  /** Fetches fresh values whenever they have grown old, as long as the app is seen. Returns the function that ends it. */
  keepFresh(lifecycle: Lifecycle): () => void {
    const look = () => {
      const isOld = ageOf(this.#fetchedAt) > this.#bundle.get().ttl * 1000 && ageOf(this.#failedAt) >= failurePause;
      if (isOld && lifecycle.get() === 'resumed') void this.refreshRemoteConfig();
    };
    const timer = setInterval(look, lookPeriod);
    const stopWatching = lifecycle.subscribe(look);
    return () => {
      clearInterval(timer);
      stopWatching();
    };
  }

  remoteConfigHasKey(key: string): boolean {
    return Object.hasOwn(this.#bundle.get().configs, key);
  }

  remoteConfigString(key: string, fallback = ''): string {
    const value = this.#read(key);
    if (value === undefined || value === null) return fallback;
    return typeof value === 'object' ? writeJson(value) : String(value as string | number | boolean | bigint);
  }

  remoteConfigBool(key: string, fallback = false): boolean {
    const value = this.#read(key);
    if (typeof value === 'boolean') return value;
    if (typeof value === 'number') return value !== 0;
    const word = typeof value === 'string' ? value.trim().toLowerCase() : '';
    if (word === 'true' || word === '1') return true;
    return word === 'false' || word === '0' ? false : fallback;
  }

  /** 1 when there is no such number. */
  remoteConfigDouble(key: string): number {
    const value = this.#read(key);
    const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
    return typeof number === 'number' && !Number.isNaN(number) ? number : 1;
  }

  /** A list, or a text that holds one. */
  remoteConfigEntry(key: string): readonly unknown[] | null {
    const value = unpacked(this.#read(key));
    return Array.isArray(value) ? value : null;
  }

  /** An object, or a text that holds one. */
  readRemoteConfigObject(key: string): JsonObject | null {
    const value = unpacked(this.#read(key));
    return isJsonObject(value) ? value : null;
  }

  #read(key: string): unknown {
    return this.remoteConfigHasKey(key) ? this.#bundle.get().configs[key]?.value : undefined;
  }

  #restore(): void {
    try {
      const copy = readPreferenceString(this.#preferences, this.#cacheKey);
      if (copy !== null) this.#apply(readBundle(parseJson(copy)));
    } catch {
      // A damaged copy counts as missing: fresh values are on their way.
      return;
    }
    const fetchedAt = Date.parse(readPreferenceString(this.#preferences, this.#fetchTimeKey) ?? '');
    if (!Number.isNaN(fetchedAt)) this.#fetchedAt = fetchedAt;
  }

  async #fetch(): Promise<'network' | 'notModified'> {
    const { etag, version } = this.#bundle.get();
    const known = etag.trim() || (version.trim() && `"${version.trim()}"`);
    const answer = await this.#api.request('GET', '/api/config/client', {
      noAuth: true,
      unasked: true,
      ...(known && { headers: { 'If-None-Match': known } }),
    });
    const changed = answer.status !== 304;
    if (changed) this.#apply(bundleOf(answer));
    this.#fetchedAt = Date.now();
    // The values hold whether or not the device keeps them: no caller waits for that.
    this.#save(changed).catch(() => undefined);
    return changed ? 'network' : 'notModified';
  }

  async #save(changed: boolean): Promise<void> {
    if (changed) await this.#preferences.set(this.#cacheKey, writeJson(this.#bundle.get()));
    await this.#preferences.set(this.#fetchTimeKey, new Date(this.#fetchedAt).toISOString());
  }

  #apply(bundle: RemoteConfigBundle): void {
    const next = { ...bundle, ttl: bundle.ttl > 0 ? bundle.ttl : defaultTtl };
    // Not every service can say that nothing has changed, and a start that has failed is tried again with each change.
    if (writeJson(next) !== writeJson(this.#bundle.get())) this.#bundle.set(next);
  }
}

function bundleOf({ data, headers }: ApiAnswer): RemoteConfigBundle {
  const bundle = readBundle(data ?? {});
  return { ...bundle, etag: headers.get('ETag') || bundle.etag };
}

function unpacked(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return parseJson(value);
  } catch {
    return null;
  }
}
