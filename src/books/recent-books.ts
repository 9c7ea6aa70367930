import { ArgumentError, errorKind, FormatError } from '../base/errors';
import { list, object, oneOf, orFail, readRecord, text, type Reader } from '../base/json';
import { logWarn, stackTraceOf } from '../foundation/logger';
import type { Preferences } from '../platform/preferences';

const storageKey = 'fennostrada_recent_books_v1';
const limit = 3;

/** Kept on this device only: the service doesn't learn which books a child looked at. */
export interface RecentBookVisit {
  readonly bookKey: string;
  readonly visitedAt: Date;
}

const visit: Reader<RecentBookVisit> = (value) => {
  const stored = object({ bookKey: text, visitedAt: text })(value);
  const read = { bookKey: stored.bookKey.trim(), visitedAt: new Date(stored.visitedAt) };
  if (!read.bookKey || Number.isNaN(read.visitedAt.getTime())) throw new FormatError('最近浏览记录格式不合法');
  return read;
};

const recentBooks = orFail(object({ schemaVersion: oneOf(1), visits: list(visit) }), '未知的最近浏览记录版本');

export class RecentBooks {
  readonly #records: Preferences;

  constructor(records: Preferences) {
    this.#records = records;
  }

  /** The last books, the newest first. A record that can't be read is removed, so that a new one can begin. */
  async loadRecentBookVisits(): Promise<readonly RecentBookVisit[]> {
    const stored = this.#records.get(storageKey);
    const kept = readRecord(stored, recentBooks);
    if (stored && !kept) await this.#records.remove(storageKey);
    return newest(kept?.visits ?? []);
  }

  async recordRecentBookVisit(bookKey: string, visitedAt = new Date()): Promise<void> {
    const key = bookKey.trim();
    if (!key) throw new ArgumentError('bookKey', '不能为空', bookKey);
    const before = (await this.loadRecentBookVisits())
      .filter((visited) => visited.bookKey !== key)
      // The clock may have been set back since. These books would stay in front of all that are visited from now on.
      .map((visited) => (visited.visitedAt > visitedAt ? { ...visited, visitedAt } : visited));
    const visits = [{ bookKey: key, visitedAt }, ...before].slice(0, limit);
    await this.#records.set(storageKey, JSON.stringify({ schemaVersion: 1, visits }));
  }

  /** For the way into a book, which nothing about this list may block. */
  async recordRecentBookVisitSafely(bookKey: string): Promise<void> {
    try {
      await this.recordRecentBookVisit(bookKey);
    } catch (error) {
      logWarn('RecentBookHistory', `record_failed type=${errorKind(error)}`, undefined, stackTraceOf(error));
    }
  }
}

function newest(visits: readonly RecentBookVisit[]): readonly RecentBookVisit[] {
  const sorted = visits.toSorted((one, other) => other.visitedAt.getTime() - one.visitedAt.getTime());
  const first = sorted.filter((seen, index) => sorted.findIndex(({ bookKey }) => bookKey === seen.bookKey) === index);
  return first.slice(0, limit);
}
