import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Store } from '../base/store';
import type { LifecycleState } from '../platform/lifecycle';
import { ClientLogUploadQueue, type ClientLogEvent } from './client-log-queue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start(status: number) {
  const batches: (readonly ClientLogEvent[])[] = [];
  const service = { status };
  const lifecycle = new Store<LifecycleState>('resumed');
  const queue = new ClientLogUploadQueue(async (events) => {
    batches.push(events);
    if (service.status === -1) throw new TypeError('Failed to fetch');
    return service.status;
  }, lifecycle);
  const report = (count: number, text = '') => {
    for (let number = 0; number < count; number++) queue.enqueue({ number, text });
  };
  return { batches, service, lifecycle, report, sizes: () => batches.map((batch) => batch.length) };
}

test('events go out together after three seconds, at once when there are twenty or the app goes away', async () => {
  const { report, sizes, lifecycle } = start(200);
  report(19);
  await vi.advanceTimersByTimeAsync(2999);
  expect(sizes()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(sizes()).toEqual([19]);
  report(20);
  await vi.advanceTimersByTimeAsync(0);
  expect(sizes()).toEqual([19, 20]);
  report(1);
  lifecycle.set('paused');
  await vi.advanceTimersByTimeAsync(0);
  expect(sizes()).toEqual([19, 20, 1]);
});

test('a batch stays below thirty kilobytes, and an event that can’t is dropped', async () => {
  const { report, batches } = start(200);
  report(5, 'ä'.repeat(6000));
  report(1, 'x'.repeat(30_000));
  await vi.advanceTimersByTimeAsync(3000);
  expect(batches.map((batch) => batch.map(({ number }) => number))).toEqual([[0, 1], [2, 3], [4]]);
});

test.each([503, 429, 0, -1])('after the answer %i nothing is lost, and the pauses grow up to five minutes', async (status) => {
  const { report, sizes, batches, service, lifecycle } = start(status);
  report(20);
  await vi.advanceTimersByTimeAsync(0);
  const waited: number[] = [];
  for (let attempt = 0; attempt < 8; attempt++) {
    const since = Date.now();
    const sent = batches.length;
    lifecycle.set(attempt % 2 ? 'paused' : 'hidden');
    while (batches.length === sent) await vi.advanceTimersByTimeAsync(1000);
    waited.push((Date.now() - since) / 1000);
  }
  expect(waited).toEqual([5, 10, 20, 40, 80, 160, 300, 300]);

  report(250);
  service.status = 200;
  await vi.advanceTimersByTimeAsync(300_000);
  expect(sizes().slice(9)).toEqual(Array(10).fill(20));
  expect(batches.at(-1)?.at(-1)).toMatchObject({ number: 249 });
  service.status = 503;
  report(1);
  await vi.advanceTimersByTimeAsync(3000 + 5000);
  expect(sizes().slice(19)).toEqual([1, 1]);
});

test('a batch that the service refuses is dropped, and the next one goes out at once', async () => {
  const { report, sizes } = start(400);
  report(21);
  await vi.advanceTimersByTimeAsync(0);
  expect(sizes()).toEqual([20, 1]);
});

test.each([204, 401, 404])('the answer %i ends all reports', async (status) => {
  const { report, sizes, service } = start(status);
  report(21);
  await vi.advanceTimersByTimeAsync(0);
  service.status = 200;
  report(20);
  await vi.advanceTimersByTimeAsync(600_000);
  expect(sizes()).toEqual([20]);
});
