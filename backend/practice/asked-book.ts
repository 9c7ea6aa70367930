import type { Context } from 'hono';
import type { Backend } from '../backend';
import { contentLocaleOf } from '../library/books';
import type { Book, Locale } from '../library/library';
import { revisionChanged } from '../server/answers';
import { canAsk } from './exercises';

/** The book that a request is about, in its language and in the edition that the child has open, be there a newer one or not. */
export function askedBook(
  c: Context,
  { library, editions }: Backend,
  revisionId = Number(c.req.query('revisionId')),
): { readonly book: Book; readonly locale: Locale } {
  const locale = contentLocaleOf(c);
  const key = c.req.param('bookKey') ?? '';
  const book = editions.find(key, revisionId);
  if (book?.locales.includes(locale) && canAsk(book)) return { book, locale };
  library.getIn(locale, key);
  throw revisionChanged();
}
