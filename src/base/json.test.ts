/*
 * Checks reading and writing of JSON as a pair: digits beyond 2^53 survive the trip, readers pick
 * the fields they name, and a mismatch reports where it sits. `parseJson` turns source text into
 * plain values and composed readers check those values, so the later tests can start from object
 * literals.
 */
import { describe, expect, test } from 'vitest';
import {
  anyObject,
  id,
  integer,
  list,
  looseInteger,
  object,
  optional,
  orElse,
  orFail,
  parseJson,
  record,
  text,
  under,
  writeJson,
  type Reader,
} from './json';

test('integers beyond 2^53 keep every digit, read and written, and texts and fractions stay as they are', () => {
  // 9007199254740993 is 2^53 + 1; a JavaScript number would round it to 9007199254740992. The same
  // digits within a text must stay text.
  const source = '{"id":9007199254740993,"text":"call 9007199254740993 \\"now\\"","part":0.1234567890123456,"small":12}';
  const parsed = anyObject(parseJson(source));
  expect(parsed).toEqual({ id: 9007199254740993n, text: 'call 9007199254740993 "now"', part: 0.1234567890123456, small: 12 });
  expect(object({ id })(parsed)).toEqual({ id: '9007199254740993' });
  expect(looseInteger(parsed.id)).toBeGreaterThan(9e15);
  expect(writeJson(parsed)).toBe(source);
  // The big `id` is needed here: without 16 digits in a row the source would go straight to
  // `JSON.parse`, and names that resemble an integer mark would not be put to the test.
  const names = '{"id":9007199254740993,"names":["\\u0000integer:x","\\u0000integer:5"]}';
  expect(writeJson(parseJson(names))).toBe(names);
});

test('a document is read into the fields that were asked for, under any of their spellings', () => {
  const page = object({
    pageNumber: under(['pageNumber', 'page_number'], integer),
    note: optional(text),
    tags: orElse(list(text), []),
  });
  const read = object({ pages: list(page), names: record(text) });
  expect(
    read({
      pages: [
        { page_number: 3, extra: true },
        { pageNumber: 4, note: 'a' },
      ],
      names: { a: 'x' },
    }),
  ).toEqual({
    pages: [
      { pageNumber: 3, note: null, tags: [] },
      { pageNumber: 4, note: 'a', tags: [] },
    ],
    names: { a: 'x' },
  });
});

describe('a fault names its place', () => {
  const pages = object({ pages: list(object({ key: text })) });
  // Each level adds its step to the path: `pages`, then `[1]`, then `.key`. At the top there is no
  // path yet, and the message says `document`.
  const cases: [string, Reader<unknown>, unknown, string][] = [
    ['a wrong type deep inside', pages, { pages: [{ key: 'a' }, { key: 2 }] }, 'pages[1].key: expected text'],
    ['a missing list', pages, {}, 'pages: expected a list'],
    ['not an object', pages, [], 'document: expected an object'],
    ['a number that only looks whole', integer, 1.5, 'document: expected a whole number'],
    ['a message of its own', orFail(pages, 'Missing book catalog'), null, 'Missing book catalog'],
  ];
  test.each(cases)('%s', (_, reader, value, message) => {
    expect(() => reader(value)).toThrow(message);
  });
});
