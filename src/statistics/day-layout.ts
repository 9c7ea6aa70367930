import { weekdayOf, type Day } from './calendar';

/** Days in weeks from Monday to Sunday; null where a week has a day that isn't among them. */
export function weeksOf<T extends { readonly date: Day }>(days: readonly T[]): readonly (readonly (T | null)[])[] {
  const blanks = days[0] ? weekdayOf(days[0].date) : 0;
  return Array.from({ length: Math.ceil((blanks + days.length) / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => days[week * 7 + weekday - blanks] ?? null),
  );
}

/** Over which weeks the name of each month stands: from the first that lies wholly in it. */
export function monthsOver(days: readonly { readonly date: Day }[]): readonly { readonly day: Day; readonly weeks: number }[] {
  const [first] = days;
  if (!first) return [];
  const weeks = weeksOf(days).length;
  const starts = days.flatMap(({ date }, index) => {
    if (index > 0 && !date.endsWith('-01')) return [];
    const week = index === 0 ? 0 : Math.ceil((weekdayOf(first.date) + index) / 7);
    return [{ day: date, week: Math.min(week, weeks - 1) }];
  });
  return starts.map(({ day, week }, index) => ({ day, weeks: (starts[index + 1]?.week ?? weeks) - week }));
}

/** How much was learned on a day, from 0 for nothing to 4. */
export function dayIntensity(contributionTenths: number): number {
  return [1, 250, 450, 750].filter((least) => contributionTenths >= least).length;
}
