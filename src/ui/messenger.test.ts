import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Messenger, PageMessenger } from './messenger';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('shows one message at a time, each for its own time, and repeats none', () => {
  const messenger = new Messenger();
  const text = () => messenger.current.get()?.text;
  messenger.showSnackMessage('saved');
  messenger.showToast('offline');
  messenger.showToast('offline');
  vi.advanceTimersByTime(1999);
  expect(text()).toBe('saved');
  vi.advanceTimersByTime(1);
  expect(text()).toBe('offline');
  vi.advanceTimersByTime(3999);
  expect(text()).toBe('offline');
  vi.advanceTimersByTime(1);
  expect(text()).toBeUndefined();
});

it('lets a message take the place of all others, for its full time', () => {
  const messenger = new Messenger();
  messenger.showToast('removed cat');
  messenger.showToast('waits');
  vi.advanceTimersByTime(3500);
  messenger.showToast('removed dog', { replace: true });
  vi.advanceTimersByTime(3999);
  expect(messenger.current.get()?.text).toBe('removed dog');
  vi.advanceTimersByTime(1);
  expect(messenger.current.get()).toBeNull();
});

it('keeps a message that is held, and lets go of no other', () => {
  const messenger = new Messenger();
  messenger.showToast('removed cat');
  const release = messenger.hold();
  vi.advanceTimersByTime(60_000);
  expect(messenger.current.get()?.text).toBe('removed cat');
  messenger.showToast('removed dog', { replace: true });
  release();
  expect(messenger.current.get()?.text).toBe('removed dog');
});

it('tells at once that something worked after all', () => {
  const messenger = new Messenger();
  messenger.showToast('photo not sent', { tone: 'error' });
  messenger.showSnackMessage('photo updated', { tone: 'success' });
  expect(messenger.current.get()?.text).toBe('photo updated');
  vi.advanceTimersByTime(2000);
  expect(messenger.current.get()).toBeNull();
});

it('tells what failed on a page there alone, and what has worked on any', () => {
  const messenger = new Messenger();
  const text = () => messenger.current.get()?.text;
  const page = new PageMessenger(messenger);
  const leave = page.open();
  page.showToast('saved');
  page.showToast('photo not sent', { tone: 'error' });
  vi.advanceTimersByTime(4000);
  expect(text()).toBe('photo not sent');
  leave();
  expect(text()).toBeUndefined();
  page.showToast('word not saved', { tone: 'error' });
  expect(text()).toBeUndefined();
  page.showToast('photo updated', { tone: 'success' });
  expect(text()).toBe('photo updated');
});
