import fs, {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { testService } from '../test-service';
import { Store } from './store';

test('accounts, sessions and records are there after a restart', async () => {
  const before = testService();
  const { token, user } = await before.signIn();
  before.close();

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

test('a write that a full disk cuts short leaves nothing that spoils the next one', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  const write = vi.spyOn(fs, 'writeSync');
  onTestFinished(() => {
    write.mockRestore();
    syncBuiltinESMExports();
    rmSync(folder, { recursive: true });
  });
  const store = new Store(folder);
  store.table('words').set('fly', 1);
  write.mockImplementationOnce((file, line) => (appendFileSync(file, String(line).slice(0, 9)), 9));
  write.mockImplementationOnce(() => {
    throw new Error('ENOSPC');
  });
  syncBuiltinESMExports();
  expect(() => store.save()).toThrow('ENOSPC');
  store.table('words').set('hill', 2);
  store.close();
  expect(Object.fromEntries(new Store(folder).table('words'))).toEqual({ fly: 1, hill: 2 });
});

test('what is removed stays so: neither late writes nor a crash in the middle leave anything of it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const journal = join(folder, 'journal.jsonl');
  const store = new Store(folder);
  const words = store.table('7/words');
  words.set('secret', 1);
  store.save();
  store.remove('7');
  words.set('late', 2);
  mkdirSync(store.folderOf('7'), { recursive: true });
  // Stands where the new journal is going to be written.
  mkdirSync(`${journal}.new`);
  expect(() => store.save()).toThrow('EISDIR');
  expect(readFileSync(journal, 'utf8')).toContain('secret');
  rmSync(`${journal}.new`, { recursive: true });

  const reopened = new Store(folder);
  expect(readFileSync(journal, 'utf8')).toBe('');
  expect(reopened.table('7/words').size).toBe(0);
  expect(readdirSync(join(folder, 'files'))).toEqual([]);
});

test('a service whose folder was deleted says so instead of going on without', () => {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  const store = new Store(folder);
  rmSync(folder, { recursive: true });
  store.table('words').set('fly', 1);
  expect(() => store.save()).toThrow(/journal.jsonl was deleted/);
});
