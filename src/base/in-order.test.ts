/*
 * Tests three helpers that keep asynchronous work in order: a queue that runs tasks one by one, a
 * flight that callers share, and visits of which only the latest counts. Timers and promises
 * settled by hand make the overlaps repeatable.
 */
import { expect, test, vi } from 'vitest';
import { SerialQueue } from './serial-queue';
import { SingleFlight } from './single-flight';
import { Visits } from './visits';

test('a queue runs tasks in order, and a failed one reaches only its own caller', async () => {
  const queue = new SerialQueue();
  const log: string[] = [];
  const task = (name: string, milliseconds: number) => () =>
    new Promise<string>((resolve) => setTimeout(() => resolve((log.push(name), name)), milliseconds));
  // The slow task takes 10 ms and the quick one 0, so side by side the quick one would be logged
  // first.
  const slow = queue.run(task('slow', 10));
  const failed = queue.run(() => Promise.reject(new Error('refused')));
  const quick = queue.run(task('quick', 0));
  await expect(failed).rejects.toThrow('refused');
  expect(await Promise.all([slow, quick])).toEqual(['slow', 'quick']);
  expect(log).toEqual(['slow', 'quick']);
});

test('callers that ask during a flight join it; the next one starts a new flight, also after a failure', async () => {
  const flight = new SingleFlight<number>();
  const start = vi.fn<() => Promise<number>>();
  start.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce(2);
  // Both calls come before the first start has settled, so they share its failure and use up only
  // one of the two prepared answers.
  const first = [flight.join(start), flight.join(start)];
  await expect(Promise.all(first)).rejects.toThrow('offline');
  expect(start).toHaveBeenCalledTimes(1);
  expect(await flight.join(start)).toBe(2);
});

test('a forgotten flight does not end the one that took its place', async () => {
  const flight = new SingleFlight<string>();
  let finishOld = (_: string) => {};
  const old = flight.join(() => new Promise((resolve) => (finishOld = resolve)));
  flight.forget();
  // This flight never settles, so only the end of the old one could clear `running`.
  const fresh = flight.join(() => new Promise(() => undefined));
  finishOld('old');
  await old;
  expect(flight.running).toBe(fresh);
});

test('a visit is over when the next begins, or when the place is left', () => {
  const visits = new Visits();
  const first = visits.begin();
  const second = visits.begin();
  expect([first.over, second.over]).toEqual([true, false]);
  visits.end();
  expect(second.signal.aborted).toBe(true);
});
