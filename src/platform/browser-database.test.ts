import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { delay } from '../base/timing';
import { BrowserDatabase } from './browser-database';

let page: EventTarget;

beforeEach(() => {
  page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
});
afterEach(() => vi.unstubAllGlobals());

/** The records of a browser. Only the claim and what `mayEnd` lets through come to their end. */
function open(mayEnd: () => boolean) {
  const stored = new Map<unknown, unknown>();
  let isClaim = true;
  const browser = Object.assign(new EventTarget(), {
    transaction() {
      const written: [unknown, unknown][] = [];
      const ask = (read: () => unknown) => {
        const request = { result: read(), onsuccess: () => undefined };
        queueMicrotask(() => request.onsuccess());
        return request;
      };
      const objects = {
        put: (value: unknown, key: unknown) => ask(() => written.push([key, value])),
        get: (key: unknown) => ask(() => stored.get(key)),
        getAll: () => ask(() => []),
        getAllKeys: () => ask(() => []),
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
        if (!ends) return;
        for (const [key, value] of written) stored.set(key, value);
        transaction.oncomplete();
      });
      return transaction;
    },
  });
  const records = new BrowserDatabase(() => undefined, Promise.resolve(browser as unknown as IDBDatabase));
  return { browser, stored, records };
}

test('what is under way when the browser closes the records fails, also where the browser never ends it', async () => {
  const { browser, records } = open(() => false);
  const writing = records.transact('secure', 'readwrite', () => undefined);
  const failed = expect(writing).rejects.toThrow('closed the records');
  await delay(10);
  browser.dispatchEvent(new Event('close'));
  await failed;
});

test('what is under way when the browser puts the page aside is stored once the page is back', async () => {
  let isAside = true;
  const { stored, records } = open(() => !isAside);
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
