import { expect, test } from 'vitest';
import { texts as spanish } from '../l10n/catalogues/es/statistics';
import { readTexts } from '../l10n/texts';
import { badgeBookOrder, earnedBadges, hasBadgeActivity } from './book-badges';
import { bookStatistics } from './book-statistics';
import { daysAfter } from './calendar';
import { dayIntensity, monthsOver, weeksOf } from './day-layout';
import {
  dayLabels,
  formatBadgeDate,
  formatBadgeDateTime,
  formatContributionPoints,
  formatStatisticsPercent,
  formatTypingDuration,
  monthLabels,
  weekdayLabels,
} from './formats';
import { statisticsAnswer } from './test-statistics';

const daysFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, index) => ({ date: daysAfter(first, index) }));

test.each([
  ['a Wednesday', '2026-06-03', 30, 2, 5],
  ['a Monday', '2026-06-01', 30, 0, 5],
  ['a Sunday', '2026-06-07', 30, 6, 6],
  ['a Wednesday', '2026-06-03', 90, 2, 14],
])('days that begin on %s stand under their weekdays', (_, first, count, blanks, rows) => {
  const weeks = weeksOf(daysFrom(first, count));
  expect(weeks).toHaveLength(rows);
  expect(weeks[0]?.findIndex((day) => day !== null)).toBe(blanks);
  expect(weeks.flat().filter((day) => day !== null)).toHaveLength(count);
});

test('the name of a month stands over its first whole week', () => {
  expect(monthsOver(daysFrom('2026-06-03', 90))).toEqual([
    { day: '2026-06-03', weeks: 5 },
    { day: '2026-07-01', weeks: 4 },
    { day: '2026-08-01', weeks: 5 },
  ]);
});

test('a day is as strong as its points', () => {
  expect([0, 1, 249, 250, 449, 450, 749, 750].map(dayIntensity)).toEqual([0, 1, 1, 2, 2, 3, 3, 4]);
});

test('figures read as each language writes them', async () => {
  const [zh, en] = [await readTexts('zh', 'statistics', 'practice'), await readTexts('en', 'statistics', 'practice')];
  const award = Date.parse('2024-03-05T16:30:00Z') * 1000;
  const read = (text: typeof zh) => [
    dayLabels(text.locale)('2024-05-05'),
    dayLabels(text.locale, { withYear: true })('2024-05-05'),
    monthLabels(text.locale)('2024-06-01'),
    weekdayLabels(text.locale)[0],
    weekdayLabels(text.locale, { short: true })[6],
    formatBadgeDate(award, 'Asia/Shanghai', text.locale),
    formatBadgeDateTime(award, 'Asia/Shanghai', text.locale),
    formatStatisticsPercent(0.1234, text),
    formatStatisticsPercent(null, text),
    formatTypingDuration(95_000, text),
    formatTypingDuration(59_999, text),
  ];
  expect(read(zh)).toEqual([
    '5 月 5 日',
    '2024.05.05',
    '6月',
    '周一',
    '日',
    '2024 年 3 月 6 日',
    '3 月 6 日 00:30',
    '12.3%',
    '暂无数据',
    '1分35秒',
    '59秒',
  ]);
  expect(read(en)).toEqual([
    'May 5',
    'May 5, 2024',
    'Jun',
    'Mon',
    'Sun',
    'Mar 6, 2024',
    'Mar 6 00:30',
    '12.3%',
    'No data',
    '1m 35s',
    '59 s',
  ]);
  expect([3, 120, 20_685].map((tenths) => formatContributionPoints(tenths, 'en'))).toEqual(['0.3', '12', '2068.5']);
  expect(formatContributionPoints(125, 'es')).toBe('12,5');
});

test('one point is told as one, and a thousand that is written "1.000" is not', () => {
  const { learningLog } = spanish;
  expect(['1', '0', '1.000'].map((points) => learningLog.points({ points }))).toEqual(['1 punto', '0 puntos', '1.000 puntos']);
});

const book = (change: object = {}, badge: object = {}) => {
  const [answer] = statisticsAnswer().byBook;
  return bookStatistics({ ...answer, moduleBadges: [{ ...answer?.moduleBadges[0], ...badge }], ...change });
};
const awarded = (awardedAt: string) => ({ awarded: true, awardedAt, passedExerciseCount: 4 });

test('the badges of the book that was read last come first, then the newest badge, then the nearest one', () => {
  const books = [
    book({ title: 'C' }),
    book({ title: 'B' }),
    book({ title: 'nearer' }, { passedExerciseCount: 3 }),
    book({ title: 'newest badge' }, awarded('2027-03-02T10:00:00Z')),
    book({ title: 'older badge' }, awarded('2027-03-01T10:00:00Z')),
    book({ title: 'read last', lastActiveAt: '2027-03-21T10:00:00Z' }),
  ];
  expect(books.sort(badgeBookOrder).map(({ title }) => title)).toEqual([
    'read last',
    'newest badge',
    'older badge',
    'nearer',
    'B',
    'C',
  ]);
});

test('a book is complete with its last badge, the one for reading along included', () => {
  const badge = awarded('2027-03-02T10:00:00Z');
  const readAlong = { followAlongRounds: 1, followAlongBadgeAwardedAt: '2027-03-02T10:00:00Z' };
  expect(earnedBadges(book({ moduleBadgeCount: 1 }, badge))).toEqual({ earned: 1, total: 2, complete: false });
  expect(earnedBadges(book({ moduleBadgeCount: 1, ...readAlong }, badge))).toEqual({ earned: 2, total: 2, complete: true });
  // What was earned stays when the book has no such exercises any more.
  expect(earnedBadges(book({ moduleBadgeCount: 1 }, { ...badge, supported: false }))).toMatchObject({ earned: 1, total: 2 });
  expect(hasBadgeActivity(book({}, { supported: false }))).toBe(false);
});
