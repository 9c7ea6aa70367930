import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Store } from '../base/store';
import type { LifecycleState } from '../platform/lifecycle';
import { watchUnreadBanner } from './watch-unread-banner';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['it is left alone', () => vi.advanceTimersByTime(5_000), ['shown', 'dismissed']],
  ['it is read elsewhere', ({ gate }: Setting) => gate.set(false), ['shown', 'cancelled']],
  ['the app goes out of sight', ({ lifecycle }: Setting) => lifecycle.set('hidden'), ['shown', 'cancelled']],
  ['it is taken away', ({ stop }: Setting) => stop(), ['shown']],
])('the banner ends when %s', (_, happen, told) => {
  const setting = open(true);
  happen(setting);
  setting.stop();
  vi.advanceTimersByTime(60_000);
  expect(setting.log).toEqual(told);
});

test('the banner never shows what has been read by then', () => {
  expect(open(false).log).toEqual(['cancelled']);
});

type Setting = ReturnType<typeof open>;

function open(eligible: boolean) {
  const gate = new Store(eligible);
  const lifecycle = new Store<LifecycleState>('resumed');
  const log: string[] = [];
  const stop = watchUnreadBanner({
    stillEligible: gate.get,
    gate,
    lifecycle,
    shownForMs: 5_000,
    onShown: () => log.push('shown'),
    onResult: (result) => log.push(result),
  });
  return { gate, lifecycle, log, stop };
}
