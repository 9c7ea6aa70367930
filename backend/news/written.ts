import { languageOf, type Message } from '../server/answers';
import { type Check, object, text } from '../server/checks';

/** A text for families: one for all, or one in each language that the service speaks. */
export type Written = string | Message;

export const written: Check<Written> = (value, field) =>
  typeof value === 'string' ? text(value, field) : object({ zh: text, en: text })(value, field);

export const inLanguage = (said: Written, language: ReturnType<typeof languageOf>): string =>
  typeof said === 'string' ? said : said[language];
