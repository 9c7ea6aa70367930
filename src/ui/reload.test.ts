import { afterEach, expect, test, vi } from 'vitest';
import { reload } from './reload';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each([
  ['is there', true, async () => new Response()],
  ['is being restarted', false, async () => new Response(null, { status: 502 })],
  ['is out of reach', false, () => Promise.reject(new TypeError('Failed to fetch'))],
  ['never answers', false, () => new Promise(() => undefined)],
])('while the server %s the app can start again: %s', async (_, can, fetch) => {
  vi.useFakeTimers();
  const location = { reload: vi.fn() };
  vi.stubGlobal('location', location);
  vi.stubGlobal('fetch', fetch);
  const reloaded = reload();
  await vi.advanceTimersByTimeAsync(5_000);
  expect([await reloaded, location.reload.mock.calls.length]).toEqual([can, can ? 1 : 0]);
});
