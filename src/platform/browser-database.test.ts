import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { delay } from '../base/timing';
import { BrowserDatabase } from './browser-database';

let page: EventTarget;

beforeEach(() => {
  page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
});
afterEach(() => vi.unstubAllGlobals());

interface Browser {
  /** What lies there, whatever the store. */
  readonly stored?: Map<unknown, unknown>;
  readonly full?: boolean;
  /** Asked for every transaction but the claim. */
  readonly mayEnd?: () => boolean;
}

function open({ stored = new Map(), full = false, mayEnd = () => true }: Browser) {
  let isClaim = true;
  const browser = Object.assign(new EventTarget(), {
    transaction() {
      const seen = new Map(stored);
      let isRefused = false;
      const ask = (read: () => unknown) => {
        const request = { result: read(), onsuccess: () => undefined };
        queueMicrotask(() => request.onsuccess());
        return request;
      };
      const objects = {
        put: (value: unknown, key: unknown) => ask(() => (full ? (isRefused = true) : seen.set(key, value))),
        get: (key: unknown) => ask(() => seen.get(key)),
        getAll: () => ask(() => [...seen.values()]),
        getAllKeys: () => ask(() => [...seen.keys()]),
      };
      const transaction = {
        objectStore: () => objects,
        oncomplete: () => undefined,
        onabort: () => undefined,
        abort: () => queueMicrotask(() => transaction.onabort()),
      };
      const ends = isClaim || mayEnd();
      isClaim = false;
      setTimeout(() => {
        if (isRefused) return transaction.onabort();
        if (!ends) return undefined;
        for (const [key, value] of seen) stored.set(key, value);
        return transaction.oncomplete();
      });
      return transaction;
    },
  });
  const lost = vi.fn();
  const records = new BrowserDatabase(lost, Promise.resolve(browser as unknown as IDBDatabase));
  return { browser, stored, records, lost };
}

test('a full device still lets its family read what is there, in the newest window, and says so when nothing is', async () => {
  const stored = new Map<unknown, unknown>([['token', 'old']]);
  await expect(open({ stored, full: true }).records.get('secure', 'token')).rejects.toThrow('full');
  const before = open({ stored });
  await before.records.get('secure', 'token');
  const { records, lost } = open({ stored, full: true });
  expect(await records.get('secure', 'token')).toBe('old');
  await expect(records.transact('secure', 'readwrite', (objects) => void objects.put('new', 'token'))).rejects.toThrow();
  expect(await records.transact('secure', 'readonly', (objects) => objects.get('token'))).toBe('old');
  await vi.waitFor(() => expect(before.lost).toHaveBeenCalledWith('elsewhere'));
  expect(lost).not.toHaveBeenCalled();
});

test('what is under way when the browser closes the records fails, also where the browser never ends it', async () => {
  const { browser, records } = open({ mayEnd: () => false });
  const writing = records.transact('secure', 'readwrite', () => undefined);
  const failed = expect(writing).rejects.toThrow('closed the records');
  await delay(10);
  browser.dispatchEvent(new Event('close'));
  await failed;
});

test('what is under way when the browser puts the page aside is stored once the page is back', async () => {
  let isAside = true;
  const { stored, records } = open({ mayEnd: () => !isAside });
  const writing = records.transact('secure', 'readwrite', (objects) => void objects.put('new', 'token'));
  await delay(10);
  page.dispatchEvent(Object.assign(new Event('pagehide'), { persisted: true }));
  await delay(10);
  expect(stored.has('token')).toBe(false);
  isAside = false;
  page.dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }));
  await writing;
  expect(stored.get('token')).toBe('new');
});
