/** A day of the calendar, such as `2027-02-28`. As text it can't slip into another one when clocks change. */
export type Day = string;

/** A time in millionths of a second since 1970, because the service distinguishes times that finely. */
export type Instant = number;

export function readInstant(text: string): Instant | undefined {
  const [, whole = '', fraction = '', zone = ''] = /^(.+?)(?:\.(\d+))?(Z|[+-]\d\d:\d\d)$/.exec(text) ?? [];
  const second = Date.parse(whole + zone);
  return Number.isNaN(second) ? undefined : second * 1000 + Number(fraction.slice(0, 6).padEnd(6, '0'));
}

export function writeInstant(instant: Instant): string {
  const rest = instant % 1000;
  const text = new Date(Math.floor(instant / 1000)).toISOString();
  return rest === 0 ? text : text.replace('Z', `${String(rest).padStart(3, '0')}Z`);
}

/** Tells on which day something happened, where a family lives. */
export function calendarOf(timeZone: string): (instant: Instant) => Day {
  const format = new Intl.DateTimeFormat('sv-SE', { timeZone, year: 'numeric', month: '2-digit', day: '2-digit' });
  return (instant) => format.format(instant / 1000);
}

export function isDay(text: string): boolean {
  const time = /^\d{4}-\d{2}-\d{2}$/.test(text) ? Date.parse(text) : Number.NaN;
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(text);
}

export function daysAfter(day: Day, count: number): Day {
  return new Date(Date.parse(day) + count * 24 * 60 * 60_000).toISOString().slice(0, 10);
}

/** From 0 for Monday to 6 for Sunday. */
export function weekdayOf(day: Day): number {
  return (new Date(day).getUTCDay() + 6) % 7;
}
