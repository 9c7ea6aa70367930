/*
 * Drives the cover timer with fake time and a lifecycle set by hand, checking when it fires, when
 * it stays quiet and that coming back renews at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { memoryPlatform } from '../platform/memory-platform';
import { scheduleSignedCoverRefresh } from './cover-refresh';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('covers are renewed before their addresses end, and on coming back from however long an absence', () => {
  const { lifecycle } = memoryPlatform();
  const refresh = vi.fn<() => void>();
  // Ended at once, so neither its timer nor its listeners may add to the counts below.
  scheduleSignedCoverRefresh(lifecycle, 0, refresh)();
  // The child has read a story since they came.
  scheduleSignedCoverRefresh(lifecycle, 500_000, refresh);
  // 540,000 less 500,000 leaves 40,000 ms, so one second remains.
  vi.advanceTimersByTime(39_000);
  expect(refresh).not.toHaveBeenCalled();
  lifecycle.set('paused');
  vi.advanceTimersByTime(600_000);
  expect(refresh).not.toHaveBeenCalled();
  lifecycle.set('resumed');
  expect(refresh).toHaveBeenCalledTimes(1);
  scheduleSignedCoverRefresh(lifecycle, 500_000, refresh);
  vi.advanceTimersByTime(40_000);
  expect(refresh).toHaveBeenCalledTimes(2);
});
