import { faultAt, isJsonObject, object, type JsonObject, type Reader } from '../base/json';
import { isStatisticsTimeZone } from '../foundation/statistics-time-zone';
import { isDay, readInstant, type Day, type Instant } from './calendar';

/** Takes a value as it is meant; undefined for one that breaks the rule. */
type Take<T> = (value: unknown) => T | undefined;

/** What is said of a fault; it may name the field. */
type Fault = string | ((name: string) => string);

export function field<T>(take: Take<T>, fault: Fault): Reader<T> {
  return (value, path = '') => {
    const taken = take(value);
    if (taken !== undefined) return taken;
    // The last name on the way to it: `title` in `byBook[2].title`.
    const [, name = ''] = /(\w+)(?:\[\d+\])?$/.exec(path) ?? [];
    throw faultAt(path, typeof fault === 'string' ? fault : fault(name));
  };
}

export const natural: Take<number> = (value) => (Number.isSafeInteger(value) && Number(value) >= 0 ? Number(value) : undefined);

const ratio: Take<number | null> = (value) =>
  (value ?? null) === null ? null : typeof value === 'number' && value >= 0 && value <= 1 ? value : undefined;

const truth: Take<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);

export const filled: Take<string> = (value) => (typeof value === 'string' && value.trim() !== '' ? value : undefined);

export const moment: Take<Instant> = (value) => (typeof value === 'string' ? readInstant(value) : undefined);

export const calendarDay: Take<Day> = (value) => (typeof value === 'string' && isDay(value) ? value : undefined);

export const anObject: Take<JsonObject> = (value) => (isJsonObject(value) ? value : undefined);

export const aList: Take<readonly unknown[]> = (value) => (Array.isArray(value) ? value : undefined);

/** Points have at most one decimal. Counted in tenths, their sums are exact. */
const tenths: Take<number> = (value) => {
  const whole = Math.round(Number(value) * 10);
  return typeof value === 'number' && value >= 0 && Math.abs(value * 10 - whole) <= 0.000_001 ? whole : undefined;
};

/** Like `object`; a value that isn't one is a fault of `outer`. */
export function objectsOf(outer: Reader<JsonObject>): typeof object {
  return (fields) => {
    const read = object(fields);
    return (value, path) => read(outer(value, path), path);
  };
}

export function listsOf(outer: Reader<readonly unknown[]>): <T>(item: Reader<T>) => Reader<readonly T[]> {
  return (item) => (value, path) => outer(value, path).map((element, index) => item(element, `${path ?? ''}[${index}]`));
}

const malformed: Fault = (name) => `${name} 格式不合法`;

/** The fields of the statistics. Each fault is known by the name of its field. */
export const fields = {
  count: field(natural, malformed),
  ratio: field(ratio, malformed),
  flag: field(truth, malformed),
  text: field(filled, malformed),
  instant: field(moment, malformed),
  day: field(calendarDay, malformed),
  object: objectsOf(field(anObject, malformed)),
  list: listsOf(field(aList, malformed)),
};

export const readContributionPoints = field(tenths, '学习点数无效');

const taps = field(natural, '音频次数无效');

/** How often a child let something sound, by what it was. */
export const audioTapFields = { word: taps, original: taps, example: taps, listening: taps };

export type AudioTapCounts = Readonly<Record<keyof typeof audioTapFields, number>>;

export const audioTapKinds = ['word', 'original', 'example', 'listening'] as const;

export const tapsIn = ({ word, original, example, listening }: AudioTapCounts): number => word + original + example + listening;

const contractFields = object({
  schemaVersion: field(
    (value) => (value === undefined ? 1 : value === 1 || value === 2 ? value : undefined),
    'Unsupported statistics schema',
  ),
  timezone: field((value) => (typeof value === 'string' ? value : undefined), 'Invalid statistics timezone contract'),
});

/** By which rules an answer is written, and where its days begin. */
export const statisticsContract: typeof contractFields = (value, path) => {
  const contract = contractFields(value, path);
  const { schemaVersion, timezone } = contract;
  if (schemaVersion === 1 && timezone !== 'Asia/Shanghai') throw faultAt(path, 'Invalid statistics timezone contract');
  if (!isStatisticsTimeZone(timezone)) throw faultAt(path, 'Invalid statistics timezone');
  return contract;
};
