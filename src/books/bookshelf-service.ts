import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import { Visits, type Visit } from '../base/visits';
import type { Api } from '../foundation/api';
import type { BookContentService } from './book-content-service';
import { fetchCatalog, fetchLearningBooks, type CatalogBook, type LearningBookSummary } from './catalog';
import { StaleContentException, type ContentLocalePreference } from './content-locale-preference';
import type { RecentBooks, RecentBookVisit } from './recent-books';

export interface Bookshelf {
  /** Null until they have arrived once. */
  readonly books: readonly CatalogBook[] | null;
  /** Why the last try brought no books. Older ones may still be there. */
  readonly failure: unknown;
  readonly recentVisits: readonly RecentBookVisit[];
  readonly recentFailed: boolean;
  /** Null while nobody knows what the child has earned. */
  readonly learningSummaries: readonly LearningBookSummary[] | null;
  readonly learningFailed: boolean;
  readonly loading: boolean;
}

const emptyShelf: Bookshelf = {
  books: null,
  failure: null,
  recentVisits: [],
  recentFailed: false,
  learningSummaries: null,
  learningFailed: false,
  loading: false,
};

export interface BookshelfServiceParts {
  readonly api: Api;
  readonly content: BookContentService;
  readonly recentBooks: RecentBooks;
  /** Makes an address of a development service reachable from this device. */
  readonly reachable: (address: string) => string;
  /** Has a picture ready for when it is shown. */
  readonly fetchPicture: (address: string) => void;
}

/** As many as can be seen at first on a phone. They are on their way while the shelf is drawn. */
const firstCovers = 4;

/** How long what was loaded is as good as new. */
const freshFor = 30_000;

/** The books as they were last seen, so that the shelf stands there at once while it looks for news. */
export class BookshelfService {
  readonly #parts: BookshelfServiceParts;
  readonly #shelf = new Store(emptyShelf);
  readonly #visits = new Visits();
  readonly #loading = new SingleFlight<void>();
  #wanted = '';
  /** Whether the run that goes on brings books, or only what has happened since. */
  #bringsBooks = false;
  /** When the books that are shown arrived, and in which language they are described. */
  #arrived = { at: -Infinity, language: '' };

  constructor(parts: BookshelfServiceParts) {
    this.#parts = parts;
  }

  get shelf(): Observable<Bookshelf> {
    return this.#shelf;
  }

  get preference(): ContentLocalePreference {
    return this.#parts.content.preference;
  }

  /** Never fails: what went wrong stands in the shelf. Asked again for the same while it runs, it joins. */
  load(signedIn: boolean): Promise<void> {
    return this.#join(signedIn, true);
  }

  /** For somebody who comes to the shelf: what happened in a book shows at once, and new books when it is time for them. */
  lookAgain(signedIn: boolean): Promise<void> {
    const fresh = this.#shelf.get().failure === null && Date.now() - this.#arrived.at < freshFor;
    return this.#join(signedIn, !fresh || this.#wantedNow(signedIn) !== this.#wanted);
  }

  #wantedNow(signedIn: boolean): string {
    return `${signedIn} ${this.preference.contentLocaleKey()}`;
  }

  #join(signedIn: boolean, withBooks: boolean): Promise<void> {
    const wanted = this.#wantedNow(signedIn);
    if (wanted !== this.#wanted || (withBooks && !this.#bringsBooks)) this.#loading.forget();
    this.#wanted = wanted;
    return this.#loading.join(() => {
      this.#bringsBooks = withBooks;
      return this.#load(signedIn, withBooks);
    });
  }

  /** Each part appears as soon as it is there; none waits for another. */
  async #load(signedIn: boolean, withBooks: boolean): Promise<void> {
    const visit = this.#visits.begin();
    const { api, recentBooks } = this.#parts;
    const show = (change: Partial<Bookshelf>) => {
      if (!visit.over) this.#shelf.update((shelf) => ({ ...shelf, ...change }));
    };
    show({ loading: true });
    const recent = recentBooks.loadRecentBookVisits().then(
      (recentVisits) => show({ recentVisits, recentFailed: false }),
      () => show({ recentVisits: [], recentFailed: true }),
    );
    const learning = (signedIn ? fetchLearningBooks(api) : Promise.resolve([])).then(
      (learningSummaries) => show({ learningSummaries, learningFailed: false }),
      () => show({ learningFailed: true }),
    );
    await Promise.all([recent, learning, withBooks && this.#loadBooks(signedIn, visit, show)]);
    show({ loading: false });
  }

  async #loadBooks(signedIn: boolean, visit: Visit, show: (change: Partial<Bookshelf>) => void): Promise<void> {
    const { content, reachable, fetchPicture } = this.#parts;
    const language = this.preference.contentLocaleForScope();
    try {
      const books = await fetchCatalog(content, reachable);
      if (visit.over) return;
      for (const { coverUrl } of books.slice(0, firstCovers)) fetchPicture(coverUrl);
      this.#arrived = { at: Date.now(), language };
      show({ books, failure: null });
    } catch (failure) {
      if (visit.over) return;
      // The language has changed meanwhile.
      if (failure instanceof StaleContentException) void this.load(signedIn);
      else if (language === this.#arrived.language) show({ failure });
      else show({ failure, books: null });
    }
  }
}
