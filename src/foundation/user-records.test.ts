/*
 * Checks that what a device keeps of a user leaves with them, while work the service doesn't know
 * yet waits for their return. `begin` plays the sign-in and `setAside` the sign-out, and the
 * assertions look into the stores as well as at what the next user can read. A second
 * `UserRecords` on the same stores counts as a restart, because an instance holds no records
 * itself. The later tests drop or refuse writes on purpose.
 */
import { expect, test, vi } from 'vitest';
import { flag } from '../base/json';
import { memoryPlatform, MemoryPreferences, MemorySecureStore } from '../platform/memory-platform';
import { Setting } from './setting';
import { plainCredentials } from './test-core';
import { UserRecords } from './user-records';

const sealed = plainCredentials(new MemorySecureStore());

test('all records of a user go with them, also those of an older version, and no others', async () => {
  const device = new MemoryPreferences({ theme: 'dark', 'fennostrada_audio_taps_v1:https://service:7': '[]' });
  const platform = memoryPlatform();
  await platform.userFiles.write('photo', new ArrayBuffer(1));
  const records = new UserRecords(device, platform, sealed);
  // No owner is stored yet, so this first clears what an earlier version may have left. `keys`
  // finds the audio record by its pattern, although no list names it; `theme` matches nothing and
  // stays.
  await records.begin('7');
  await new Setting(records, 'key_sounds', flag, true).change(false);
  // The next start knows of it, too.
  const later = new UserRecords(device, platform, sealed);
  expect([later.owner, new Setting(later, 'key_sounds', flag, true).get()]).toEqual(['7', false]);
  await later.setAside();
  expect([...device.values]).toEqual([['theme', 'dark']]);
  expect(await platform.userFiles.names()).toEqual([]);
});

test('what a room stores after its user has left is dropped', async () => {
  const device = new MemoryPreferences();
  const records = new UserRecords(device, memoryPlatform(), sealed);
  await records.begin('7');
  const theirs = records.of('7');
  await theirs.set('recent', 'kite');
  expect(theirs.get('recent')).toBe('kite');
  await records.setAside();
  // No owner is left, so the write isn't passed on. It still resolves to true, so the room sees no
  // failure.
  await theirs.set('recent', 'kite');
  expect([...device.values]).toEqual([]);
  await records.begin('8');
  await records.of('8').set('recent', 'hill');
  await theirs.set('recent', 'kite');
  await theirs.remove('recent');
  expect(records.get('recent')).toBe('hill');
});

test('work that the service does not know yet waits out of sight for its user, whoever signs in meanwhile', async () => {
  const { preferences: device, secureStore, ...platform } = memoryPlatform();
  const credentials = plainCredentials(secureStore);
  const records = new UserRecords(device, platform, credentials);
  const files = () => platform.userFiles.names();
  /** What this user finds after signing in. */
  const found = async (userId: string, at = records) => {
    await at.begin(userId);
    return [at.get('answers'), at.get('recent')];
  };
  const leaveWork = async (userId: string) => {
    await records.begin(userId);
    await records.set('answers', `of ${userId}`);
    await records.set('recent', 'kite');
    records.noteUnsent(userId, 'answers', 'answers');
    // The first name begins with the record key `answers`, so that file waits with the work.
    // `picture` belongs to no noted record and goes at the sign-out, like `recent`.
    for (const name of [`answers/photo of ${userId}`, 'picture']) await platform.userFiles.write(name, new ArrayBuffer(1));
    return records.setAside();
  };
  expect(await leaveWork('7')).toEqual({ unsent: ['answers'], kept: true });
  // Both waiting files begin with `answers`. Sealing for 8 skips the one already listed for 7, or
  // clearing account 8 would delete it too.
  await leaveWork('8');
  // The next start finds that no user is signed in.
  await records.setAside();
  expect([records.keys(), await files()]).toEqual([[], ['answers/photo of 7', 'answers/photo of 8']]);
  // The same number names another user in another region.
  expect(await found('7', new UserRecords(device, platform, credentials, 'GLOBAL'))).toEqual([undefined, undefined]);
  // This also replaces the owner 7 that the sign-in in the other region has just stored. Otherwise
  // the next `begin('7')` would return at once and bring nothing back.
  expect(await found('9')).toEqual([undefined, undefined]);
  expect(await found('7')).toEqual(['of 7', undefined]);
  // It still waits, so it is there also after the next end.
  expect(await records.setAside()).toEqual({ unsent: ['answers'], kept: true });
  expect(await found('7')).toEqual(['of 7', undefined]);
  records.noteUnsent('7', 'answers', null);
  expect([(await records.setAside()).unsent, await found('7')]).toEqual([[], [undefined, undefined]]);
  expect(await files()).toEqual(['answers/photo of 8']);
  // The other one's account is deleted while this user is signed in.
  await records.clear('8');
  expect([await files(), await found('8')]).toEqual([[], [undefined, undefined]]);
  await records.setAside();
  expect([[...device.values], secureStore.values.size]).toEqual([[], 0]);
});

test.each([
  ['sign-out', (records: UserRecords) => records.setAside(), false],
  ['sign-in', (records: UserRecords) => records.begin('7'), true],
])('an app that is killed at any moment of a %s loses no work that waits', async (_, work, isAside) => {
  const device = new MemoryPreferences();
  const store = plainCredentials(new MemorySecureStore());
  /** This many more changes are stored. Then the app counts as killed. */
  let left = Infinity;
  const alive = () => left-- > 0;
  const start = () =>
    new UserRecords(
      {
        get: (key) => device.get(key),
        keys: () => device.keys(),
        // After the kill a write is dropped but reports success. An answer of false would send the
        // code down its path for a full device instead.
        set: async (key, value) => !alive() || device.set(key, value),
        remove: async (key) => !alive() || device.remove(key),
      },
      memoryPlatform(),
      {
        ...store,
        writeInstallationCredential: async (key, value) =>
          void (alive() && (await store.writeInstallationCredential(key, value))),
        deleteInstallationCredential: async (key) => void (alive() && (await store.deleteInstallationCredential(key))),
      },
    );
  const records = start();
  await records.begin('7');
  // Each round allows one more write than the last. With work that makes 3 writes, `left` ends at
  // -3, -2 and -1 in rounds 0 to 2, which count as killed; round 3 ends at 0, so it ran through
  // and is the last.
  for (let changes = 0, killed = true; killed; changes++) {
    await records.set('answers', '[1]');
    records.noteUnsent('7', 'answers', 'answers');
    if (isAside) await records.setAside();
    left = changes;
    await work(start());
    killed = left < 0;
    left = Infinity;
    // At the next start no user is signed in yet.
    await start().setAside();
    // If the owner outlived the kill, the `setAside` above has sealed the work again. If not, a
    // complete seal was already there. Either way there is something to bring back.
    await start().begin('7');
    expect(records.get('answers')).toBe('[1]');
  }
});

test('a full device loses no unsent work at a sign-out or sign-in, and hands it to no other user', async () => {
  const device = new MemoryPreferences();
  const store = new MemorySecureStore();
  const records = new UserRecords(device, memoryPlatform(), plainCredentials(store));
  await records.begin('7');
  await records.set('answers', '[1]');
  await records.set('recent', 'kite');
  records.noteUnsent('7', 'answers', 'answers');
  store.failure = new Error('full');
  // Sealing fails, but the work stays on the device under its owner and can be written again, so
  // it counts as kept.
  expect(await records.setAside()).toEqual({ unsent: ['answers'], kept: true });
  expect([records.get('answers'), records.get('recent')]).toEqual(['[1]', undefined]);

  // The next start has room again, and the sign-in after it has none.
  store.failure = undefined;
  await records.setAside();
  expect([...device.values]).toEqual([]);
  // The restore fails before the owner is written and before the sealed copy is deleted, so the
  // same sign-in can be repeated.
  const refusing = vi.spyOn(device, 'set').mockResolvedValue(false);
  await expect(records.begin('7')).rejects.toThrow('could not be brought back');
  refusing.mockRestore();
  await records.begin('7');
  expect(records.get('answers')).toBe('[1]');

  store.failure = new Error('full');
  await records.setAside();
  // The work of 7 can't be sealed, so 7 stays the owner, and `vacate` throws as long as there is
  // one.
  await expect(records.begin('8')).rejects.toThrow('could not be set aside');
  store.failure = undefined;
  await records.begin('8');
  expect(records.get('answers')).toBeUndefined();
  await records.begin('7');
  expect(records.get('answers')).toBe('[1]');
});

test('a choice holds at once, also when the device can not keep it', async () => {
  const device = new MemoryPreferences({ key_sounds: 'loud' });
  const sounds = new Setting(device, 'key_sounds', flag, true);
  expect(sounds.get()).toBe(true);
  device.refusing = true;
  // Not awaited yet: `change` sets the value in memory before it waits for the store, so the new
  // choice can be read right away.
  const change = sounds.change(false);
  expect(sounds.get()).toBe(false);
  await expect(change).rejects.toThrow('could not be saved');
  expect(sounds.get()).toBe(false);
});
