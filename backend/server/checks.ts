import type { Context } from 'hono';
import { type Message, Refusal } from './answers';

/** Reads one value of a request, or refuses the request and names the field. Checks compose. */
export type Check<T> = (value: unknown, field: string) => T;

type Checked<C> = C extends Check<infer T> ? T : never;

export function wrong(field: string, message: Message): never {
  throw new Refusal(
    400,
    'VALIDATION_ERROR',
    { zh: '请求参数不正确', en: 'The request is not valid' },
    { faults: [{ field, message }] },
  );
}

export const text: Check<string> = (value, field) =>
  typeof value === 'string' && value.trim() !== '' ? value : wrong(field, { zh: '应为非空文本', en: 'must be text' });

export function textLike(pattern: RegExp): Check<string> {
  return (value, field) =>
    typeof value === 'string' && pattern.test(value) ? value : wrong(field, { zh: '格式不正确', en: 'has the wrong form' });
}

export function oneOf<const T extends string | number>(...choices: readonly T[]): Check<T> {
  const names = choices.join(', ');
  return (value, field) =>
    choices.includes(value as T) ? (value as T) : wrong(field, { zh: `应为 ${names} 之一`, en: `must be one of ${names}` });
}

export const flag: Check<boolean> = (value, field) =>
  typeof value === 'boolean' ? value : wrong(field, { zh: '应为 true 或 false', en: 'must be true or false' });

export const count: Check<number> = (value, field) =>
  Number.isSafeInteger(value) && (value as number) >= 0
    ? (value as number)
    : wrong(field, { zh: '应为非负整数', en: 'must be a whole number' });

export const id: Check<number> = (value, field) =>
  Number.isSafeInteger(value) && (value as number) > 0
    ? (value as number)
    : wrong(field, { zh: '应为正整数', en: 'must be a whole number above 0' });

/** A moment in time with its time zone. */
export const instant: Check<string> = (value, field) =>
  typeof value === 'string' &&
  /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?(Z|[+-]\d\d:\d\d)$/.test(value) &&
  !Number.isNaN(Date.parse(value))
    ? value
    : wrong(field, { zh: '应为带时区的 ISO 8601 时间', en: 'must be an ISO 8601 time with its zone' });

/** The name of a place whose clocks this machine knows, or UTC. */
export const timeZone: Check<string> = (value, field) => {
  const name = textLike(/^(?=.{1,64}$)(UTC|(?!SystemV\/).+\/.+)$/)(value, field);
  try {
    new Intl.DateTimeFormat('en', { timeZone: name }).format();
    return name;
  } catch {
    return wrong(field, { zh: '未知时区', en: 'must be a time zone' });
  }
};

export function orNull<T>(check: Check<T>): Check<T | null> {
  return (value, field) => (value === undefined || value === null ? null : check(value, field));
}

export function list<T>(item: Check<T>, { atLeast = 0, atMost }: { atLeast?: number; atMost: number }): Check<readonly T[]> {
  return (value, field) =>
    Array.isArray(value) && value.length >= atLeast && value.length <= atMost
      ? value.map((element, index) => item(element, `${field}[${index}]`))
      : wrong(field, { zh: `应为 ${atLeast} 至 ${atMost} 项的列表`, en: `must be a list of ${atLeast} to ${atMost}` });
}

export const anyObject: Check<Readonly<Record<string, unknown>>> = (value, field) =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Readonly<Record<string, unknown>>)
    : wrong(field, { zh: '应为对象', en: 'must be an object' });

/** Fields that aren't named are ignored. */
export function object<F extends Readonly<Record<string, Check<unknown>>>>(
  fields: F,
): Check<{ readonly [K in keyof F]: Checked<F[K]> }> {
  return (value, field) => {
    const source = anyObject(value, field);
    const prefix = field === 'body' ? '' : `${field}.`;
    return Object.fromEntries(Object.entries(fields).map(([name, check]) => [name, check(source[name], prefix + name)])) as {
      readonly [K in keyof F]: Checked<F[K]>;
    };
  };
}

export async function bodyOf<T>(c: Context, check: Check<T>): Promise<T> {
  const source = await c.req.text();
  let value: unknown;
  try {
    value = JSON.parse(source);
  } catch {
    wrong('body', { zh: '应为 JSON', en: 'must be JSON' });
  }
  return check(value, 'body');
}

/** What is wrong with a file, for the person who writes it. */
export function describeFault(error: unknown): string {
  if (error instanceof Refusal) return error.faults.map(({ field, message }) => `${field} ${message.en}`).join('; ');
  return error instanceof Error ? error.message : String(error);
}

/** Whether a single record of a batch is sound, where the others must not suffer for it. */
export function passes<T>(check: Check<T>, value: unknown): T | undefined {
  try {
    return check(value, 'record');
  } catch (error) {
    if (error instanceof Refusal) return undefined;
    throw error;
  }
}
