/*
 * Tests the notification center against answers given in memory, together with the readers for
 * times, ids and counts and the time label. The center's tests run on fake timers and compare what
 * its stores show, or how many requests went out. Several of them change an answer halfway, to see
 * how local marks hold against late, failed or repeated data.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { testCore } from '../foundation/test-core';
import { SiteNotificationCenter, withdrawn } from './notification-center';
import { formatDateTimeLabel } from './notification-row';
import { parseNotificationTime, unreadCount, userNotification } from './user-notification';

const root = '/api/v1/user/notifications';
const record = (id: number, isRead = false) => ({ id, title: `News ${id}`, content: '…', isRead });

// Fake time has to be in place before a test builds its center, since the tests move the clock
// themselves with runAllTimersAsync and advanceTimersByTime.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A service with two notifications, whose state another device may change. */
function open() {
  // The set stands for what the service knows. All answers read it when they are called, so count,
  // list and details agree, and marking the same id twice lowers the count only once.
  const read = new Set<number>();
  const answers = {
    [`GET ${root}/unread-count`]: () => 2 - read.size,
    [`GET ${root}/timeline`]: () => ({ records: [record(1, read.has(1)), record(2, read.has(2))], nextCursor: null }),
    [`GET ${root}/1`]: () => record(1, read.has(1)),
    [`POST ${root}/1/read`]: () => void read.add(1),
    [`POST ${root}/read-all`]: () => [1, 2].forEach((id) => read.add(id)),
  };
  // Tests replace entries of this same answers object after open() has returned, which is how an
  // answer changes halfway.
  const { core, requests } = testCore(answers);
  const center = new SiteNotificationCenter(core.api);
  const shown = () => ({
    unread: center.unread.state.get().content,
    list: center.timeline.state.get().content?.items.map(({ isRead }) => isRead),
  });
  return { center, answers, shown, asked: (path: string) => requests.filter((one) => one.path === root + path).length };
}

describe('notifications', () => {
  test('what is read counts as read at once, also where an older answer arrives late', async () => {
    const { center, answers, shown } = open();
    await center.timeline.load();
    await vi.runAllTimersAsync();
    expect(shown()).toEqual({ unread: 2, list: [false, false] });
    let answerLate: (count: number) => void = () => undefined;
    // This answer stays open until the test resolves it, so the count is still on its way while
    // the notification is marked as read.
    answers[`GET ${root}/unread-count`] = () => new Promise<number>((resolve) => (answerLate = resolve)) as never;
    const late = center.refreshUnreadCount({ force: true });
    await vi.runAllTimersAsync();
    // Each further count request overwrites answerLate, so the resolver of the first one is kept
    // before marking can cause another.
    const answerBefore = answerLate;
    await center.markNotificationAsRead('1');
    // The old answer says 2, from before the mark. It must not undo the local result, which is 1.
    answerBefore(2);
    await late;
    expect(shown()).toEqual({ unread: 1, list: [true, false] });
  });

  test('all are marked at once, and the list and the number follow, also when the list can’t be had again', async () => {
    const { center, answers, shown } = open();
    await center.timeline.load();
    // From here on the list can't be loaded again, so the read marks expected below can only come
    // from the center itself.
    answers[`GET ${root}/timeline`] = () => Promise.reject(new Error('gone')) as never;
    await center.markAllNotificationsRead();
    await vi.runAllTimersAsync();
    expect(shown()).toEqual({ unread: 0, list: [true, true] });
  });

  test('a guardian who comes back to a long list finds it as long as before, nothing in it twice, and what was read meanwhile', async () => {
    const { core } = testCore({
      [`GET ${root}/timeline`]: async ({ query }) => {
        if (query.get('cursor') === null) return { records: [record(1), record(2)], nextCursor: 'second' };
        // The timeline is loading here only during the reload, not during more.load(). The mark
        // thus falls between the first page, which already came with 1 as unread, and the second.
        if (center.timeline.state.get().loading) await center.markNotificationAsRead('1');
        // Record 2 was on the first page too, as happens when a list shifts between two requests.
        // It may appear only once.
        return { records: [record(2), record(3)], nextCursor: 'third' };
      },
      [`POST ${root}/1/read`]: () => null,
    });
    const center = new SiteNotificationCenter(core.api);
    const { timeline, more } = center;
    const shown = () => timeline.state.get().content?.items.map(({ id, isRead }) => `${id}${isRead ? ' read' : ''}`);
    await timeline.load();
    expect(shown()).toEqual(['1', '2']);
    await more.load();
    await timeline.reload();
    expect(shown()).toEqual(['1 read', '2', '3']);
  });

  test('one that was withdrawn says so, and the number is asked again', async () => {
    const { center, asked } = open();
    // No answer is set up for id 9, neither for its details nor for marking it. Each of the two
    // attempts has to lead to one more count request.
    expect(await center.loadNotificationDetail('9')).toBe(withdrawn);
    await vi.runAllTimersAsync();
    expect(asked('/unread-count')).toBe(1);
    await center.markNotificationAsRead('9');
    await vi.runAllTimersAsync();
    expect(asked('/unread-count')).toBe(2);
  });

  test('a number that came a moment ago is good enough, unless the caller wants a fresh one', async () => {
    const { center, asked } = open();
    await center.refreshUnreadCount();
    await center.refreshUnreadCount();
    expect(asked('/unread-count')).toBe(1);
    await center.refreshUnreadCount({ force: true });
    expect(asked('/unread-count')).toBe(2);
    // Fifteen seconds later the last number is too old to be used again, so even a call without
    // force asks the service.
    vi.advanceTimersByTime(15_000);
    await center.refreshUnreadCount();
    expect(asked('/unread-count')).toBe(3);
  });
});

// Text without a zone is taken as local time, so those rows build what they expect with the local
// Date constructor and hold in any time zone. In the second row 08:30 at +0800 is 00:30 UTC, and
// the fraction is cut to 123 milliseconds.
test.each([
  ['2024-05-01T08:30:00Z', Date.UTC(2024, 4, 1, 8, 30)],
  ['2024-05-01T08:30:00.123456789+0800', Date.UTC(2024, 4, 1, 0, 30, 0, 123)],
  ['2024-05-01T08:30:00', new Date(2024, 4, 1, 8, 30).getTime()],
  ['2024-05-01', new Date(2024, 4, 1).getTime()],
  ['2024-05-01T08:30:00.+08:00', null],
  ['soon', null],
  [1714552200, null],
])('%s is the time %s', (written, time) => expect(parseNotificationTime(written)).toBe(time));

test('a time without a zone is shown as it stands', () => {
  // Reading and writing both use the local zone, so the two shifts cancel out wherever the test
  // runs.
  expect(formatDateTimeLabel(parseNotificationTime('2024-05-01T08:30:00') ?? 0)).toBe('2024-05-01 08:30');
});

test('numbers of notifications keep all their digits, and counts are whole', () => {
  // This id is 2^53 + 1, which a plain number would round to a value ending in 992. It therefore
  // comes in as a bigint and is kept as text.
  expect(userNotification({ id: 9007199254740993n }).id).toBe('9007199254740993');
  expect(() => userNotification({ id: '12' })).toThrow('a number');
  expect(unreadCount(' 7 ')).toBe(7);
  for (const wrong of [-1, 3.5, 'abc', null]) expect(() => unreadCount(wrong)).toThrow('Invalid unread count');
});
