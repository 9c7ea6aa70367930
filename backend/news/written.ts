import type { Context } from 'hono';
import { wordsFor, type Message } from '../server/answers';
import { anyObject, type Check, object, text } from '../server/checks';

/** A text for families: one for all, or one in each language that the service speaks, and perhaps in others. */
export type Written = string | Message;

export const written: Check<Written> = (value, field) => {
  if (typeof value === 'string') return text(value, field);
  const told = Object.entries(anyObject(value, field)).map(([language, said]) => [language, text(said, `${field}.${language}`)]);
  return { ...Object.fromEntries(told), ...object({ zh: text, en: text })(value, field) };
};

export const read = (c: Context, said: Written): string => (typeof said === 'string' ? said : wordsFor(c, said));
