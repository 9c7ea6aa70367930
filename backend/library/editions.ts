import type { Store } from '../server/store';
import { type Book, editionOf, type Library, type Written } from './library';

/** Every edition that the books have had. Children tell what they did in one, perhaps days after the next has come. */
export class Editions {
  readonly #written: ReadonlyMap<string, Written>;
  readonly #books = new Map<string, Book>();

  constructor({ books }: Library, store: Store) {
    const written = store.table<Written>('book-editions');
    for (const book of books) {
      const { source, recordings, contentSha256, exercisesVersion } = book;
      const name = nameOf(book.key, book.revisionId);
      if (!written.has(name)) written.set(name, { source, recordings, contentSha256, exercisesVersion });
      this.#books.set(name, book);
    }
    this.#written = written;
  }

  /** The pictures and recordings of an earlier edition are gone. */
  find(bookKey: string, revisionId: number | null): Book | undefined {
    const name = nameOf(bookKey, revisionId);
    const written = this.#written.get(name);
    if (written && !this.#books.has(name)) {
      this.#books.set(name, { key: bookKey, pictures: [], assets: new Map(), ...editionOf(written) });
    }
    return this.#books.get(name);
  }
}

const nameOf = (bookKey: string, revisionId: number | null): string => `${bookKey} ${revisionId}`;
