import { expect, test } from 'vitest';
import type { BrowserDatabase } from './browser-database';
import { browserPreferences } from './browser-storage';

test('what a full device refused is stored as soon as it has room again, as it is by then', async () => {
  const stored = new Map<unknown, unknown>([['old', 1]]);
  const device = { full: true };
  const objects = { put: (value: unknown, key: unknown) => stored.set(key, value), delete: (key: unknown) => stored.delete(key) };
  const load = browserPreferences({
    entries: async () => new Map(stored),
    transact: async (_store: string, _mode: string, work: (objects: unknown) => unknown) => {
      if (device.full) throw new DOMException('No room', 'QuotaExceededError');
      work(objects);
    },
  } as unknown as BrowserDatabase);
  const preferences = await load();
  const refused = [preferences.set('answers', 'a'), preferences.set('answers', 'a, b'), preferences.remove('old')];
  expect(await Promise.all(refused)).toEqual([false, false, false]);
  device.full = false;
  expect(await preferences.set('other', true)).toBe(true);
  await expect.poll(() => Object.fromEntries(stored)).toEqual({ other: true, answers: 'a, b' });
});
