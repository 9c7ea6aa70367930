import { afterEach, expect, test, vi } from 'vitest';
import { memoryPlatform } from '../platform/memory-platform';
import { loadPagesAhead } from './load-pages-ahead';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('without a connection only one script is lost, and comes with the others when that is back', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('addEventListener', () => undefined);
  let connected = false;
  const answer = async () => {
    if (!connected) throw new TypeError('Failed to fetch');
    return new Response('<title>Fennostrada</title>');
  };
  vi.stubGlobal('fetch', answer);
  const asked: string[] = [];
  const pages = ['book', 'wordbook', 'me'].map((name) => ({ load: () => (asked.push(name), answer()) }));
  const platform = memoryPlatform();
  loadPagesAhead(pages, platform);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked).toEqual(['book']);
  connected = true;
  platform.device.online.set(false);
  platform.device.online.set(true);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(asked).toEqual(['book', 'book', 'wordbook', 'me']);
});
