import { appendFileSync, mkdtempSync, readFileSync, rmSync, statSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { testService } from '../test-service';
import { Store } from './store';

test('accounts, sessions and records are there after a restart', async () => {
  const before = testService();
  const { token, user } = await before.signIn();
  await before.close();

  const after = testService({ dataFolder: before.dataFolder });
  expect((await after.ask('/api/user/profile', { token })).body.data.id).toBe(user.id);
  expect((await after.signIn('13900139000')).user.id).toBeGreaterThan(user.id);
});

test('two services never work with one folder', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'service.pid'), String(process.ppid));
  expect(() => new Store(folder)).toThrow(/already works with/);
  // After a restart of the machine that number belongs to some other program.
  const lastSign = new Date(Date.now() - 60_000);
  utimesSync(join(folder, 'service.pid'), lastSign, lastSign);
  new Store(folder).close();
  writeFileSync(join(folder, 'service.pid'), '99999999');
  new Store(folder).close();
});

test('a crash in the middle of a write loses all of that write and nothing else', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const journal = join(folder, 'journal.jsonl');
  const words = (store: Store) => Object.fromEntries(store.table<number>('words'));

  const store = new Store(folder);
  store.table('words').set('fly', 1);
  store.save();
  store.table('words').delete('fly');
  store.table('words').set('hill', 2);
  store.close();
  const whole = statSync(journal).size;

  for (const cut of [1, 2, 20]) {
    truncateSync(journal, whole - cut);
    const reopened = new Store(folder);
    expect(words(reopened)).toEqual({ fly: 1 });
    reopened.table('words').delete('fly');
    reopened.table('words').set('hill', 2);
    reopened.close();
    expect(words(new Store(folder))).toEqual({ hill: 2 });
  }

  appendFileSync(journal, '\0\0\0\0\n');
  expect(words(new Store(folder))).toEqual({ hill: 2 });

  writeFileSync(journal, `nonsense\n${readFileSync(journal, 'utf8')}`);
  expect(() => new Store(folder)).toThrow(/journal.jsonl is damaged/);
});
