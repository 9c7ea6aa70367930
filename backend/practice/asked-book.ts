import type { Context } from 'hono';
import { contentLocaleOf } from '../library/books';
import type { Book, Library, Locale } from '../library/library';
import { revisionChanged } from '../server/answers';

/** The book that a request is about, in the language and at the revision that it names. */
export function askedBook(c: Context, library: Library): { readonly book: Book; readonly locale: Locale } {
  const locale = contentLocaleOf(c);
  const book = library.getIn(locale, c.req.param('bookKey') ?? '');
  if (c.req.query('revisionId') !== String(book.revisionId)) throw revisionChanged();
  return { book, locale };
}
