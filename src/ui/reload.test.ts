import { afterEach, expect, test, vi } from 'vitest';
import { reload, reloadIfReplaced } from './reload';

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

const other = '<script type="importmap">new</script>';

test.each([
  ['the server has another version', other, 'navigate', true],
  ['the server has the same version', '<script type="importmap">old</script>', 'navigate', false],
  ['a network shows its own page', '<h1>Welcome to our hotel</h1>', 'navigate', false],
  ['that has just been tried', other, 'reload', false],
])('a script that does not come starts the app again when %s', async (_, page, type, starts) => {
  const location = { reload: vi.fn() };
  vi.stubGlobal('location', location);
  vi.stubGlobal('document', { querySelector: () => ({ textContent: 'old' }) });
  vi.stubGlobal('performance', { now: () => 10_000, getEntriesByType: () => [{ type }] });
  vi.stubGlobal('fetch', async () => new Response(page));
  const failed = vi.fn();
  void reloadIfReplaced(new Error('404')).catch(failed);
  await vi.waitFor(() => expect([location.reload.mock.calls.length, failed.mock.calls.length]).toEqual(starts ? [1, 0] : [0, 1]));
});
