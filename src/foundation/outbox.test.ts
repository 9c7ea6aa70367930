import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { anything, object, text } from '../base/json';
import { Outbox, storedList } from './outbox';
import { testCore } from './test-core';

const key = 'fennostrada_answers_v1';
const path = '/api/answers';
const entry = object({ id: text });

/** A service that remembers what it was sent, and an outbox of a user who is signed in. */
function setUp(stored: string = '[]', userId: string | null = '7') {
  const service = { online: true, received: [] as string[][] };
  const device = testCore(
    {
      [`POST ${path}`]: ({ body }) => {
        if (!service.online) throw new Error('offline');
        service.received.push((body as readonly { readonly id: string }[]).map(({ id }) => id));
        return null;
      },
    },
    { preferences: { [key]: stored } },
  );
  const failures: string[] = [];
  const core = { ...device.core, userId };
  const outbox = new Outbox(core, {
    work: 'answers',
    storage: storedList(device.core.records, key, entry),
    send: async (batch) => (await device.core.api.post(path, batch, anything), []),
    batchSize: 2,
    report: (_, during) => failures.push(during),
  });
  return { ...device, core, outbox, service, failures, stored: () => String(device.platform.preferences.get(key)) };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('what is added waits a moment, goes out in batches in its order, and is forgotten only then', async () => {
  const { outbox, service, stored } = setUp();
  for (const id of ['a', 'b', 'c']) outbox.add({ id });
  await vi.advanceTimersByTimeAsync(1_900);
  expect(service.received).toEqual([]);
  expect(stored()).toBe('[{"id":"a"},{"id":"b"},{"id":"c"}]');
  await vi.advanceTimersByTimeAsync(200);
  expect(service.received).toEqual([['a', 'b'], ['c']]);
  expect(stored()).toBe('[]');
});

test('without a connection it is tried again under the same ids, also after the app was closed, and at once when the connection is back', async () => {
  const { outbox, service, stored, failures, platform } = setUp();
  const { online } = platform.device;
  service.online = false;
  online.set(false);
  outbox.add({ id: 'a' });
  await vi.advanceTimersByTimeAsync(32_000);
  expect(failures).toEqual(['sending', 'sending']);
  const next = setUp(stored());
  await vi.advanceTimersByTimeAsync(2_000);
  expect(next.service.received).toEqual([['a']]);
  service.online = true;
  online.set(true);
  await vi.advanceTimersByTimeAsync(100);
  expect(service.received).toEqual([['a']]);
});

test('a sign-out sends what waits at once, and fails when something could not be sent', async () => {
  const { outbox, service } = setUp();
  outbox.add({ id: 'a' });
  await outbox.sendAll();
  expect(service.received).toEqual([['a']]);
  service.online = false;
  outbox.add({ id: 'b' });
  // This try fails; the one for the sign-out finds the connection back.
  const failing = outbox.flush();
  service.online = true;
  await Promise.all([failing, outbox.sendAll()]);
  expect(service.received).toEqual([['a'], ['b']]);
  service.online = false;
  outbox.add({ id: 'c' });
  await expect(outbox.sendAll()).rejects.toThrow('could not be sent');
});

test('after the end of a session nothing is sent, and nothing left for the next user', async () => {
  const { outbox, service, core, leave, stored, platform } = setUp();
  outbox.add({ id: 'a' });
  const sending = outbox.flush();
  leave();
  await core.records.remove(key);
  outbox.add({ id: 'b' });
  platform.lifecycle.set('paused');
  await sending;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(service.received.flat()).not.toContain('b');
  expect(stored()).toBe('undefined');
});

test('what a user has left is neither sent nor changed while no user is signed in', async () => {
  const { core, service, outbox, stored } = setUp('[{"id":"a"}]', null);
  await vi.advanceTimersByTimeAsync(40_000);
  expect([core.userId, service.received, outbox.waiting.get(), stored()]).toEqual([null, [], [], '[{"id":"a"}]']);
});

test('a record that is damaged, or a device that refuses, stops nothing that comes after it', async () => {
  const { outbox, service, failures, platform } = setUp('[{"id":');
  platform.preferences.refusing = true;
  outbox.add({ id: 'a' });
  await vi.advanceTimersByTimeAsync(2_000);
  expect(service.received).toEqual([['a']]);
  expect(new Set(failures)).toEqual(new Set(['restoring', 'saving']));
});

test('while the operators let nothing be recorded, all of it waits', async () => {
  const { outbox, service, switches } = setUp();
  switches.readOnly = true;
  outbox.add({ id: 'a' });
  await vi.advanceTimersByTimeAsync(40_000);
  expect(service.received).toEqual([]);
  switches.readOnly = false;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(service.received).toEqual([['a']]);
});
