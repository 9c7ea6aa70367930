/** A day of the calendar, such as `2027-02-28`. As text it can't slip into another one when clocks change. */
export type Day = string;

const quarter = 15 * 60_000;

/** Tells on which day something happened, where a family lives. */
export function calendarOf(timeZone: string): (at: number) => Day {
  const format = new Intl.DateTimeFormat('sv-SE', { timeZone, year: 'numeric', month: '2-digit', day: '2-digit' });
  // In every time zone days begin with a quarter of an hour. So all records of a quarter share one calculation.
  const days = new Map<number, Day>();
  return (at) => {
    const start = Math.floor(at / quarter);
    const day = days.get(start) ?? format.format(start * quarter);
    days.set(start, day);
    return day;
  };
}

export const daysAfter = (day: Day, count: number): Day =>
  new Date(Date.parse(day) + count * 24 * 60 * 60_000).toISOString().slice(0, 10);

/** The days up to this one, oldest first. */
export const daysUpTo = (last: Day, count: number): readonly Day[] =>
  Array.from({ length: count }, (_, index) => daysAfter(last, index + 1 - count));

interface Streaks {
  readonly current: number;
  readonly longest: number;
}

/** Days in a row. Today breaks none: it isn't over. */
export function streaksOf(activeDays: ReadonlySet<Day>, today: Day): Streaks {
  let longest = 0;
  let length = 0;
  let before: Day | undefined;
  for (const day of [...activeDays].sort()) {
    length = before !== undefined && daysAfter(before, 1) === day ? length + 1 : 1;
    longest = Math.max(longest, length);
    before = day;
  }
  const goesOn = before === today || before === daysAfter(today, -1);
  return { current: goesOn ? length : 0, longest };
}
