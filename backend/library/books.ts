import { createHash } from 'node:crypto';
import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, answerWritten, isKnown } from '../server/answers';
import { type Check, oneOf } from '../server/checks';
import { catalogueEntry, learningContent, localized, readerContent } from './book-documents';
import { type Book, type Locale, locales } from './library';

/** The language that a request names for meanings, translations and descriptions. */
export function contentLocaleOf(c: Context): Locale {
  const contentLocale: Check<Locale> = oneOf(...locales);
  return contentLocale(c.req.query('contentLocale'), 'contentLocale');
}

/** Kinds of content that are there in every language of a book. */
const resources = [
  'catalog',
  'detail',
  'reader',
  'learning',
  'exercise-feedback',
  'exercise-history',
  'listening-transcript',
  'dictionary',
  'wordbook',
  'reading-comprehension-review',
];

/** The shelf, and what stands in a book. */
export function books({ library, exercises, mediaSigner, sessions: { signedIn } }: Backend): Hono {
  const documents = new Map<string, { readonly data: string; readonly etag: string }>();

  const send = (
    c: Context,
    kind: string,
    contentOf: (book: Book, locale: Locale) => Readonly<Record<string, unknown>>,
  ): Response => {
    const locale = contentLocaleOf(c);
    const book = library.getIn(locale, c.req.param('bookKey') ?? '');
    const name = `${book.key} ${kind} ${locale}`;
    let document = documents.get(name);
    if (!document) {
      const data = JSON.stringify(localized(book, locale, contentOf(book, locale)));
      document = { data, etag: `"${createHash('sha256').update(data).digest('hex').slice(0, 32)}"` };
      documents.set(name, document);
    }
    c.header('Cache-Control', 'private, no-cache');
    return isKnown(c, document.etag) ? c.body(null, 304) : answerWritten(c, document.data);
  };

  return new Hono()
    .get('/api/v2/fennostradas/capabilities', signedIn, (c) =>
      answer(c, {
        projectionVersion: 2,
        requiresExplicitContentLocale: true,
        supportsIndependentLearningLanguage: true,
        resources,
      }),
    )
    .get('/api/v2/fennostradas', signedIn, (c) => {
      const locale = contentLocaleOf(c);
      return answer(
        c,
        library.books.map((book) => catalogueEntry(book, locale, (assetRef) => mediaSigner.sign(c, book, assetRef))),
      );
    })
    .get('/api/v2/fennostradas/:bookKey/reader', signedIn, (c) => send(c, 'reader', readerContent))
    .get('/api/v2/fennostradas/:bookKey/learning', signedIn, (c) =>
      send(c, 'learning', (book, locale) => ({ ...learningContent(book, locale), ...exercises.of(book).content(locale) })),
    );
}
