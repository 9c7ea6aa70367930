import { ArgumentError, FormatError } from '../base/errors';
import { integer, isJsonObject, list, object, oneOf, readRecord, text, type Reader } from '../base/json';
import { Store, type Observable } from '../base/store';
import type { Core } from '../foundation/core';
import { storePreference, readPreferenceString } from '../foundation/stored-preference';

const storageKey = 'fennostrada_dictionary_search_history_v1';
const maxEntries = 20;
const maxQueryLength = 100;

interface DictionarySearchHistoryEntry {
  readonly query: string;
  readonly searchedAt: Date;
}

/** What one user searched for, the newest first. */
export class DictionarySearchHistoryStore {
  readonly #core: Pick<Core, 'records' | 'session'>;
  readonly #entries: Store<readonly DictionarySearchHistoryEntry[]>;

  constructor(core: Pick<Core, 'records' | 'session'>) {
    this.#core = core;
    this.#entries = new Store(readDictionarySearchHistory(readPreferenceString(core.records, storageKey)));
  }

  get entries(): Observable<readonly DictionarySearchHistoryEntry[]> {
    return this.#entries;
  }

  async saveDictionarySearchQuery(query: string, searchedAt = new Date()): Promise<void> {
    const trimmed = query.trim();
    if (!trimmed || trimmed.length > maxQueryLength) throw new ArgumentError('query', 'Search query length is invalid');
    // After a sign-out the next user would find what is saved here.
    if (this.#core.session.aborted) return;
    this.#entries.update((entries) => {
      // The clock may have been set back since. These queries would stay in front of all that come from now on.
      const before = entries.map((entry) => (entry.searchedAt > searchedAt ? { ...entry, searchedAt } : entry));
      return normalizeSearchHistory([{ query: trimmed, searchedAt }, ...before]);
    });
    const record = JSON.stringify({ schemaVersion: 1, entries: this.#entries.get() });
    await storePreference(this.#core.records, storageKey, record, 'Could not save dictionary search history');
  }

  async clearDictionarySearchHistory(): Promise<void> {
    await storePreference(this.#core.records, storageKey, null, 'Could not clear dictionary search history');
    this.#entries.set([]);
  }
}

/** Each query once, upper and lower case being the same, as it was searched last. */
function normalizeSearchHistory(entries: readonly DictionarySearchHistoryEntry[]): readonly DictionarySearchHistoryEntry[] {
  const byQuery = new Map<string, DictionarySearchHistoryEntry>();
  for (const entry of entries) {
    const key = entry.query.toLowerCase();
    const known = byQuery.get(key);
    if (!known || known.searchedAt < entry.searchedAt) byQuery.set(key, entry);
  }
  return [...byQuery.values()]
    .toSorted((one, other) => other.searchedAt.getTime() - one.searchedAt.getTime())
    .slice(0, maxEntries);
}

const parseSearchHistoryEntry = (query: string, time: string | number): DictionarySearchHistoryEntry => {
  const searchedAt = new Date(time);
  if (!query.trim() || Number.isNaN(searchedAt.getTime())) throw new FormatError('Invalid dictionary search history entry');
  return { query: query.trim(), searchedAt };
};

const history = object({
  schemaVersion: oneOf(1),
  entries: list((value) => {
    const { query, searchedAt } = object({ query: text, searchedAt: text })(value);
    return parseSearchHistoryEntry(query, searchedAt);
  }),
});

/** As earlier versions kept it. */
const olderEntries: Reader<readonly DictionarySearchHistoryEntry[]> = list((value) => {
  const { word, timestamp } = object({ word: text, timestamp: integer })(value);
  return parseSearchHistoryEntry(word, timestamp);
});

/** A record that can't be read counts as none. The next search replaces it. */
function readDictionarySearchHistory(record: string | null): readonly DictionarySearchHistoryEntry[] {
  const entries = readRecord(record, (stored) => (isJsonObject(stored) ? history(stored).entries : olderEntries(stored)));
  return normalizeSearchHistory(entries ?? []);
}
