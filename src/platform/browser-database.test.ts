import { afterEach, expect, test, vi } from 'vitest';
import { delay } from '../base/timing';
import { BrowserDatabase } from './browser-database';

afterEach(() => vi.unstubAllGlobals());

test('what is under way when the browser closes the records fails, also where the browser never ends it', async () => {
  const found = { result: [] };
  const objects = { put: () => found, get: () => found, getAll: () => found, getAllKeys: () => found };
  let isClaim = true;
  const browser = Object.assign(new EventTarget(), {
    transaction: () => {
      const transaction = { objectStore: () => objects, oncomplete: () => undefined };
      if (isClaim) queueMicrotask(() => transaction.oncomplete());
      isClaim = false;
      return transaction;
    },
  });
  vi.stubGlobal('addEventListener', () => undefined);
  const records = new BrowserDatabase(() => undefined, Promise.resolve(browser as unknown as IDBDatabase));
  const writing = records.transact('secure', 'readwrite', () => undefined);
  const failed = expect(writing).rejects.toThrow('closed the records');
  await delay(0);
  browser.dispatchEvent(new Event('close'));
  await failed;
});
