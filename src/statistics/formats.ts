import type { TextLocale } from '../l10n/texts';
import { textsOf } from '../l10n/use-text';
import { calendarOf, daysAfter, type Day, type Instant } from './calendar';
import { audioTapKinds, type AudioTapCounts } from './field-readers';

/** The texts of all that this room shows. */
export const { useText } = textsOf('statistics', 'practice');

type StatisticsTexts = ReturnType<typeof useText>;

const isChinese = (locale: TextLocale) => locale.startsWith('zh');

/** A format for calendar days, which are the same everywhere. */
function dayFormat(locale: TextLocale, parts: Intl.DateTimeFormatOptions): (day: Day) => string {
  const format = new Intl.DateTimeFormat(locale, { ...parts, timeZone: 'UTC' });
  return (day) => format.format(new Date(day));
}

const partsOf = (day: Day): [year: number, month: number, date: number] => [
  Number(day.slice(0, 4)),
  Number(day.slice(5, 7)),
  Number(day.slice(8)),
];

/** `5 May`; with its year, `5 May 2024`. Made once for many days. */
export function dayLabels(locale: TextLocale, { withYear = false } = {}): (day: Day) => string {
  if (!isChinese(locale)) {
    return dayFormat(locale, { month: 'short', day: 'numeric', ...(withYear && { year: 'numeric' }) });
  }
  return (day) => {
    const [, month, date] = partsOf(day);
    return withYear ? day.replaceAll('-', '.') : `${month} 月 ${date} 日`;
  };
}

export function formatStatisticsYearLabel(day: Day, locale: TextLocale): string {
  return isChinese(locale) ? `${partsOf(day)[0]} 年` : dayFormat(locale, { year: 'numeric' })(day);
}

export function monthLabels(locale: TextLocale): (day: Day) => string {
  return isChinese(locale) ? (day) => `${partsOf(day)[1]}月` : dayFormat(locale, { month: 'short' });
}

const aMonday: Day = '2026-06-01';

/** From Monday on. In Chinese one sign is enough above a column. */
export function weekdayLabels(locale: TextLocale, { short = false } = {}): readonly string[] {
  if (isChinese(locale)) {
    const week = locale === 'zh-Hant' ? '週' : '周';
    return Array.from('一二三四五六日', (day) => (short ? day : week + day));
  }
  return Array.from({ length: 7 }, (_, index) => daysAfter(aMonday, index)).map(dayFormat(locale, { weekday: 'short' }));
}

/** The day on which a badge was earned, where the family lives. */
export function formatBadgeDate(instant: Instant, timeZone: string, locale: TextLocale): string {
  const day = calendarOf(timeZone)(instant);
  const [year, month, date] = partsOf(day);
  return isChinese(locale) ? `${year} 年 ${month} 月 ${date} 日` : dayLabels(locale, { withYear: true })(day);
}

export function formatBadgeDateTime(instant: Instant, timeZone: string, locale: TextLocale): string {
  return `${dayLabels(locale)(calendarOf(timeZone)(instant))} ${formatTimeOfDay(instant, timeZone)}`;
}

export function formatTimeOfDay(instant: Instant, timeZone: string): string {
  return new Intl.DateTimeFormat('sv-SE', { timeZone, hour: '2-digit', minute: '2-digit' }).format(instant / 1000);
}

export function formatCount(count: number, locale: TextLocale): string {
  return count.toLocaleString(locale);
}

export function formatContributionPoints(tenths: number, locale: TextLocale): string {
  return (tenths / 10).toLocaleString(locale, { maximumFractionDigits: 1, useGrouping: false });
}

export function formatStatisticsPercent(ratio: number | null, { locale, statistics }: StatisticsTexts): string {
  return ratio === null ? statistics.noData : ratio.toLocaleString(locale, { style: 'percent', maximumFractionDigits: 1 });
}

export function formatTypingDuration(milliseconds: number | null, { statistics }: StatisticsTexts): string {
  if (milliseconds === null) return statistics.noTimeRecorded;
  const minutes = Math.floor(milliseconds / 60_000);
  const seconds = Math.floor(milliseconds / 1000) % 60;
  return minutes > 0 ? statistics.minutesAndSeconds({ minutes, seconds }) : statistics.seconds({ seconds });
}

/** What was heard, kind by kind: "Words: 2", "Story: 5". */
export function audioTapTexts(taps: AudioTapCounts, { learningLog }: StatisticsTexts): readonly string[] {
  return audioTapKinds.flatMap((kind) => (taps[kind] > 0 ? [learningLog.audioKinds[kind]({ count: taps[kind] })] : []));
}
