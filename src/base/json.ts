import { randomHex } from './bytes';
import { FormatError } from './errors';

/**
 * Reads one value of a JSON document and names the place when it is not what was agreed.
 * Readers compose: `object({ bookKey: text, pages: list(page) })`.
 */
export type Reader<T> = (value: unknown, path?: string) => T;

export type Read<R> = R extends Reader<infer T> ? T : never;

function expected(what: string, path: string | undefined): never {
  throw new FormatError(`${path || 'document'}: expected ${what}`);
}

/**
 * Begins a text that stands for an integer beyond 2^53. It can't be guessed: with it in their name, a family could keep
 * others from reading every answer that names them.
 */
const mark = `integer ${randomHex(8)}:`;
const markedInteger = new RegExp(`"${mark}(-?\\d+)"`, 'g');

/** Where such an integer may begin. Ratios and hashes have as many digits, and there are thousands of them in long answers. */
const manyDigits = /(?:^|[-:,[\s])\d{16}/;

/**
 * Like `JSON.parse`, but integers beyond 2^53 come as `bigint`: a JavaScript number would silently turn
 * one identifier into its neighbour.
 */
export function parseJson(source: string): unknown {
  if (!manyDigits.test(source)) return JSON.parse(source);
  // The expression takes a whole text in one step. Letter by letter would be ten times slower, and could overflow the stack.
  const marked = source.replace(/"[^"\\]*(?:\\.[^"\\]*)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g, (token) =>
    /^-?\d{16,}$/.test(token) && !Number.isSafeInteger(Number(token)) ? JSON.stringify(mark + token) : token,
  );
  return JSON.parse(marked, (_key, value: unknown) =>
    typeof value === 'string' && value.startsWith(mark) ? BigInt(value.slice(mark.length)) : value,
  );
}

/** Like `JSON.stringify`, but a `bigint` becomes a number with all its digits. */
export function writeJson(value: unknown): string {
  const marked = JSON.stringify(value, (_key, part: unknown) => (typeof part === 'bigint' ? `${mark}${part}` : part));
  return marked.replace(markedInteger, '$1');
}

export const text: Reader<string> = (value, path) => (typeof value === 'string' ? value : expected('text', path));

/** Text with something in it other than white space. */
export const filledText: Reader<string> = (value, path) =>
  typeof value === 'string' && value.trim() !== '' ? value : expected('text that is not empty', path);

export const flag: Reader<boolean> = (value, path) => (typeof value === 'boolean' ? value : expected('true or false', path));

export const number: Reader<number> = (value, path) =>
  typeof value === 'number' && Number.isFinite(value) ? value : expected('a number', path);

export const integer: Reader<number> = (value, path) =>
  Number.isSafeInteger(value) ? (value as number) : expected('a whole number', path);

export const positiveInteger: Reader<number> = (value, path) =>
  Number.isSafeInteger(value) && (value as number) > 0 ? (value as number) : expected('a whole number above 0', path);

/** An identifier, sent as a number of any size or as text, kept as text without losing a digit. */
export const id: Reader<string> = (value, path) => {
  if (typeof value === 'bigint' || Number.isSafeInteger(value)) return String(value);
  return typeof value === 'string' && value !== '' ? value : expected('an identifier', path);
};

export const anything: Reader<unknown> = (value) => value;

/** Text, also when it was sent as a number or a truth value; nothing else has a text form. */
export const looseText: Reader<string> = (value) => {
  if (typeof value === 'string') return value;
  return typeof value === 'number' || typeof value === 'boolean' || typeof value === 'bigint' ? String(value) : '';
};

/** A text that may be missing: without white space around it, null when nothing is left. */
export const textIfAny: Reader<string | null> = (value) => looseText(value).trim() || null;

/** A whole number, also when it was sent as text; 0 for whatever isn't one. */
export const looseInteger: Reader<number> = (value) => {
  if (typeof value === 'bigint') return Number(value);
  if (typeof value === 'number' && Number.isFinite(value)) return Math.trunc(value);
  const written = typeof value === 'string' ? value.trim() : '';
  return /^[+-]?\d+$/.test(written) ? Number(written) : 0;
};

/** A time that may be missing; null when the value can't be read as one. */
export const readUtcTimestamp: Reader<Date | null> = (value) => {
  const read = new Date(looseText(value));
  return Number.isNaN(read.getTime()) ? null : read;
};

/** The moment that a text names. Without a time zone it is the device's own time. */
export const time: Reader<Date> = (value, path) => readUtcTimestamp(text(value, path)) ?? expected('a time', path);

export type JsonObject = Readonly<Record<string, unknown>>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Any object, unread: for documents whose keys are looked up one by one. */
export const anyObject: Reader<JsonObject> = (value, path) => (isJsonObject(value) ? value : expected('an object', path));

export function oneOf<const T extends string | number>(...choices: readonly T[]): Reader<T> {
  return (value, path) => (choices.includes(value as T) ? (value as T) : expected(`one of ${choices.join(', ')}`, path));
}

export function matching(pattern: RegExp, what: string): Reader<string> {
  return (value, path) => (typeof value === 'string' && pattern.test(value) ? value : expected(what, path));
}

export function list<T>(item: Reader<T>): Reader<readonly T[]> {
  return (value, path) =>
    Array.isArray(value)
      ? value.map((element: unknown, index) => item(element, `${path ?? ''}[${index}]`))
      : expected('a list', path);
}

/** A list that may be missing. Entries that aren't objects are left out. */
export function objectsIn<T>(item: Reader<T>): Reader<readonly T[]> {
  return (value, path) =>
    Array.isArray(value)
      ? value.flatMap((element: unknown, index) => (isJsonObject(element) ? [item(element, `${path ?? ''}[${index}]`)] : []))
      : [];
}

export function record<T>(item: Reader<T>): Reader<Readonly<Record<string, T>>> {
  return (value, path) =>
    Object.fromEntries(Object.entries(anyObject(value, path)).map(([key, element]) => [key, item(element, join(path, key))]));
}

/** Missing or null gives null. */
export function optional<T>(reader: Reader<T>): Reader<T | null> {
  return (value, path) => (value === undefined || value === null ? null : reader(value, path));
}

/** Missing or null gives `fallback`. */
export function orElse<T>(reader: Reader<T>, fallback: T): Reader<T> {
  return (value, path) => (value === undefined || value === null ? fallback : reader(value, path));
}

/** Null for whatever can't be read: for records on the device, which an older version or a fault may have left. */
export function ifReadable<T>(reader: Reader<T>): Reader<T | null> {
  return (value, path) => {
    try {
      return reader(value, path);
    } catch (error) {
      if (error instanceof FormatError) return null;
      throw error;
    }
  };
}

/** What a record on the device says. One that is missing, damaged or of another form counts as none and gives null. */
export function readRecord<T>(record: unknown, reader: Reader<T>): T | null {
  if (typeof record !== 'string') return null;
  try {
    return reader(parseJson(record));
  } catch (error) {
    if (error instanceof FormatError || error instanceof SyntaxError) return null;
    throw error;
  }
}

const spellings = Symbol('spellings');
type Spelled<T> = Reader<T> & { readonly [spellings]?: readonly string[] };

/** Looks the value up under these keys instead of the field's own name; the first that isn't null wins. */
export function under<T>(keys: readonly string[], reader: Reader<T>): Reader<T> {
  return Object.assign((value: unknown, path?: string) => reader(value, path), { [spellings]: keys });
}

type Fields = Readonly<Record<string, Reader<unknown>>>;

/** Keys that aren't named are ignored. */
export function object<F extends Fields>(fields: F): Reader<{ readonly [K in keyof F]: Read<F[K]> }> {
  // Lists have thousands of objects: what is the same for all of them is worked out once.
  const named = Object.entries(fields).map(([name, reader]) => {
    const [first = name, ...others] = (reader as Spelled<unknown>)[spellings] ?? [name];
    return { name, reader, first, others };
  });
  return (value, path) => {
    const source = anyObject(value, path);
    const result: Record<string, unknown> = {};
    for (const { name, reader, first, others } of named) {
      const isThere = (key: string) => source[key] !== undefined && source[key] !== null;
      const key = others.length === 0 || isThere(first) ? first : (others.find(isThere) ?? first);
      result[name] = reader(source[key], join(path, key));
    }
    return result as { readonly [K in keyof F]: Read<F[K]> };
  };
}

/** The same reader with a message of its own in place of the general one. */
export function orFail<T>(reader: Reader<T>, message: string): Reader<T> {
  return (value, path) => {
    try {
      return reader(value, path);
    } catch (error) {
      if (!(error instanceof FormatError)) throw error;
      throw new FormatError(message, { cause: error });
    }
  };
}

/** A list of objects. A fault in it is reported with the name of the part. */
export function eachPart<T>(missing: string, broken: string, item: Reader<T>): Reader<readonly T[]> {
  return (value, path) =>
    orFail(list(anything), missing)(value, path).map((element) => item(orFail(anyObject, broken)(element, path)));
}

/** A fault that is known by its message; its cause names the place. */
export function faultAt(path: string | undefined, message: string): FormatError {
  return new FormatError(message, { cause: new FormatError(path || 'document') });
}

function join(path: string | undefined, key: string): string {
  return path ? `${path}.${key}` : key;
}
