import { Store, type Observable } from '../base/store';
import type { Api } from '../foundation/api';
import type { Texts } from '../l10n/texts';
import { bookWordbookState, type BookWordbookState } from './book-wordbook-state';

/** What the user should know about the last talk with the service. */
export type WordbookNotice = keyof Texts<'wordbook'>['wordbook']['syncStatus'];

/** A change that the service hasn't taken yet. */
export interface WordbookOperation {
  /** Empty for a word that was collected from the dictionary. */
  readonly bookKey: string;
  readonly wordKey: string;
}

export interface Wordbook {
  readonly books: ReadonlyMap<string, BookWordbookState>;
  readonly queue: readonly WordbookOperation[];
  readonly notice: WordbookNotice | null;
}

const emptyWordbook: Wordbook = { books: new Map(), queue: [], notice: null };

/** The words that the user collects. */
export class WordbookStore {
  readonly #api: Api;
  readonly #wordbook = new Store(emptyWordbook);

  constructor(api: Api) {
    this.#api = api;
  }

  get wordbook(): Observable<Wordbook> {
    return this.#wordbook;
  }

  findWordStateEntry(bookKey: string): BookWordbookState | null {
    return this.#wordbook.get().books.get(bookKey) ?? null;
  }

  /** Asks which words of a book can be collected. Without an answer, what was known before still serves. */
  async refreshBookWordbookState(bookKey: string): Promise<BookWordbookState> {
    try {
      const path = `/api/v1/learning/books/${encodeURIComponent(bookKey)}/wordbook-state`;
      const state = await this.#api.get(path, bookWordbookState);
      this.#wordbook.update(({ books, ...wordbook }) => ({
        ...wordbook,
        books: new Map(books).set(state.bookKey, state),
        notice: null,
      }));
      return state;
    } catch (error) {
      const known = this.findWordStateEntry(bookKey);
      if (!known) throw error;
      this.#wordbook.update((wordbook) => ({ ...wordbook, notice: 'localReconcile' }));
      return known;
    }
  }
}

/** How many changes of this book's words still wait, wherever they were made. */
export function pendingChangesOf({ books, queue }: Wordbook, bookKey: string): number {
  const words = new Set(Array.from(books.get(bookKey)?.entries.values() ?? [], ({ wordKey }) => wordKey));
  return queue.filter((operation) => operation.bookKey === bookKey || words.has(operation.wordKey)).length;
}
