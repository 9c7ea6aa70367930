import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { memoryPlatform } from '../platform/memory-platform';
import { scheduleSignedCoverRefresh } from './cover-refresh';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('covers are renewed before their addresses end, and on coming back from however long an absence', () => {
  const { lifecycle } = memoryPlatform();
  const refresh = vi.fn<() => void>();
  scheduleSignedCoverRefresh(lifecycle, refresh)();
  scheduleSignedCoverRefresh(lifecycle, refresh);
  vi.advanceTimersByTime(539_000);
  expect(refresh).not.toHaveBeenCalled();
  lifecycle.set('paused');
  vi.advanceTimersByTime(600_000);
  expect(refresh).not.toHaveBeenCalled();
  lifecycle.set('resumed');
  expect(refresh).toHaveBeenCalledTimes(1);
});
