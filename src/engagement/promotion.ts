/*
 * Turns the JSON of the promotion catalog and of a single promotion into typed values, and throws
 * at the first thing that breaks the format. Small readers for fields are combined into object
 * readers, and the exported types are derived from these, so reader and type can't drift apart.
 * List and details share most fields and add their own. A separate check handles codes that come
 * from an address instead of from JSON.
 */
import { ArgumentError, FormatError } from '../base/errors';
import {
  anyObject,
  faultAt,
  filledText,
  flag,
  integer,
  list,
  looseText,
  object,
  oneOf,
  optional,
  orElse,
  orFail,
  type JsonObject,
  type Read,
  type Reader,
} from '../base/json';

const promotionStates = ['UPCOMING', 'ACTIVE', 'ENDED', 'UNAVAILABLE'] as const;
export type PromotionState = (typeof promotionStates)[number];

/**
 * One to 64 lower-case letters, digits or underscores: "summer_2024" fits, "Summer" and " summer"
 * don't.
 */
const activityCode = /^[a-z0-9_]{1,64}$/;

const required = (name: string) => orFail(filledText, `${name} must be a non-empty string`);
const ifGiven = (name: string) => optional(orFail(filledText, `${name} must be a non-empty string when present`));
const whole = (name: string) => orFail(integer, `${name} must be an integer`);
/**
 * Checks for an object first, so the error names the field as a whole before any reader looks
 * inside it.
 */
const part = <T>(name: string, read: Reader<T>): Reader<T> => {
  const isObject = orFail(anyObject, `${name} must be an object`);
  return (value, path) => read(isObject(value, path), path);
};

/**
 * Gives milliseconds since 1970, or null where the field is not set.
 */
const readUtcTimestamp = (name: string): Reader<number | null> =>
  optional((value, path) => {
    if (typeof value !== 'string' || !value.endsWith('Z')) throw faultAt(path, `${name} must be a UTC timestamp`);
    // Date.parse accepts more forms than this, and they differ between engines, so the pattern
    // decides first. Seconds may be left out. Month 13 passes the pattern, but Date.parse then
    // gives NaN.
    const time = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?Z$/.test(value) ? Date.parse(value) : Number.NaN;
    if (Number.isNaN(time)) throw faultAt(path, `${name} is invalid`);
    return time;
  });

/**
 * The reader is built anew for each value because its message quotes that value. Case matters:
 * "active" is refused.
 */
const parsePromotionState: Reader<PromotionState> = (value, path) =>
  orFail(oneOf(...promotionStates), `Unknown promotion state: ${looseText(value) || JSON.stringify(value ?? null)}`)(value, path);

const capability = part('capability', object({ type: required('type'), version: whole('version') }));

/** The app doesn't use this field, but it refuses a list in which the field is wrong. */
const promptPolicy: Reader<null> = part('promptPolicy', (value) => {
  // The checks only throw or pass. The result is null either way, so no later code can read the
  // policy from an activity.
  const { enabled, triggers, cooldownHours, maxShows } = value as JsonObject;
  orFail(flag, 'promptPolicy.enabled must be a boolean')(enabled);
  if (!Array.isArray(triggers) || triggers.length === 0) throw new FormatError('promptPolicy.triggers must be a non-empty array');
  // A cooldown of 0 hours is allowed, but maxShows must be at least 1.
  if (whole('cooldownHours')(cooldownHours) < 0 || whole('maxShows')(maxShows) < 1) {
    throw new FormatError('promptPolicy limits are out of range');
  }
  if (triggers.some((trigger) => typeof trigger !== 'string' || trigger === '')) {
    throw new FormatError('promptPolicy.triggers must contain non-empty strings');
  }
  return null;
});

/**
 * Beyond the safe range neighbouring integers can no longer be told apart, so such a revision is
 * refused like a negative one.
 */
const revision: Reader<number> = (value, path) => {
  if (Number.isSafeInteger(value) && (value as number) >= 0) return value as number;
  throw faultAt(path, 'promptRevision must be a non-negative integer');
};

/** What list and details have in common. */
const shared = {
  activityCode: (value: unknown, path?: string) => {
    const code = required('activityCode')(value, path);
    if (!activityCode.test(code)) throw faultAt(path, 'activityCode has an invalid format');
    return code;
  },
  title: required('title'),
  summary: required('summary'),
  badge: ifGiven('badge'),
  imageUrl: ifGiven('imageUrl'),
  state: parsePromotionState,
  startsAt: readUtcTimestamp('startsAt'),
  endsAt: readUtcTimestamp('endsAt'),
  capability: optional(capability),
};

/**
 * A missing revision counts as 0, while a wrong one, such as 1.5, still refuses the activity.
 */
const parsePromotionActivity = object({ ...shared, promptRevision: orElse(revision, 0), promptPolicy: optional(promptPolicy) });
export type PromotionActivity = Read<typeof parsePromotionActivity>;

const catalogDocument = object({
  schemaVersion: (value, path) => {
    const version = whole('schemaVersion')(value, path);
    if (version !== 1) throw faultAt(path, `Unsupported promotion schema version: ${version}`);
    return version;
  },
  items: (value, path) => {
    // Checked ahead of list() so that the error speaks of promotion items.
    if (!Array.isArray(value)) throw faultAt(path, 'Promotion items must be an array');
    return list(part('items[]', parsePromotionActivity))(value, path);
  },
});

/** One fault anywhere refuses the whole list. */
export const parsePromotionCatalog: Reader<readonly PromotionActivity[]> = (value) =>
  catalogDocument(orFail(anyObject, '活动目录响应格式异常')(value)).items;

const parsePromotionNoticeItems: Reader<readonly string[]> = (value, path) => {
  if (!Array.isArray(value) || value.length > 20) throw faultAt(path, 'noticeItems must be an array up to 20 items');
  for (const [index, notice] of value.entries()) {
    // Trimming only serves to find blank items. The length is that of the untrimmed text, so 500
    // characters pass and 501 don't, and the text is returned as it came.
    if (typeof notice === 'string' && notice.trim() !== '' && notice.length <= 500) continue;
    throw faultAt(path, `noticeItems[${index}] must be a non-empty string up to 500 characters`);
  }
  // A set keeps equal strings once, so a smaller size means a repeat. The detail page relies on
  // this for its keys.
  if (new Set(value).size < value.length) throw faultAt(path, 'noticeItems must not contain duplicates');
  return value as readonly string[];
};

const content = object({
  format: (value, path) => {
    const format = required('format')(value, path);
    if (format !== 'MARKDOWN') throw faultAt(path, `Unsupported promotion content format: ${format}`);
    return format;
  },
  body: required('body'),
});

/**
 * Unlike the list, the details have neither promptRevision nor promptPolicy.
 */
const activityDetail = object({
  ...shared,
  noticeItems: orElse(parsePromotionNoticeItems, []),
  content: optional(part('content', content)),
});
export type PromotionActivityDetail = Read<typeof activityDetail>;

export const parsePromotionActivityDetail: Reader<PromotionActivityDetail> = (value) =>
  activityDetail(orFail(anyObject, '活动详情响应格式异常')(value));

/** The code of an address that was typed or shared. */
export function validateActivityCode(given: string): string {
  // Spaces around a typed code are forgiven here, while the JSON reader refuses them. Letters
  // aren't lowered, so "Summer" still fails.
  const code = given.trim();
  if (code === '') throw new ArgumentError('activityCode', 'must not be blank', given);
  if (!activityCode.test(code)) throw new FormatError('活动标识格式异常');
  return code;
}
