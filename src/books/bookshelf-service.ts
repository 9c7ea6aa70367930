import { SingleFlight } from '../base/single-flight';
import { Store, type Observable } from '../base/store';
import { Visits } from '../base/visits';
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
}

/** The books as they were last seen, so that the shelf stands there at once while it looks for news. */
export class BookshelfService {
  readonly #parts: BookshelfServiceParts;
  readonly #shelf = new Store(emptyShelf);
  readonly #visits = new Visits();
  readonly #loading = new SingleFlight<void>();
  #wanted = '';
  /** What was loaded before anybody asked. */
  #ahead = '';
  /** The language of the descriptions that are shown. */
  #language = '';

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
    const wanted = `${signedIn} ${this.preference.contentLocaleKey()}`;
    if (wanted !== this.#wanted) this.#loading.forget();
    this.#wanted = wanted;
    const there = wanted === this.#ahead && this.#shelf.get().failure === null;
    this.#ahead = '';
    return there && !this.#loading.running ? Promise.resolve() : this.#loading.join(() => this.#load(signedIn));
  }

  /** Begins while the app still starts. The first page that asks joins, or finds the books there. */
  loadAhead(): void {
    void this.load(true);
    this.#ahead = this.#wanted;
  }

  /** For the end of a session: nothing of this user may be seen by the next. */
  forget(): void {
    this.#visits.end();
    this.#loading.forget();
    this.#ahead = '';
    this.#shelf.set(emptyShelf);
  }

  /** Each part appears as soon as it is there; none waits for another. */
  async #load(signedIn: boolean): Promise<void> {
    const visit = this.#visits.begin();
    const { api, content, recentBooks, reachable } = this.#parts;
    const language = this.preference.contentLocaleForScope();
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
    const catalog = fetchCatalog(content, reachable).then(
      (books) => {
        if (!visit.over) this.#language = language;
        show({ books, failure: null });
      },
      (failure: unknown) => {
        if (visit.over) return;
        // The language has changed meanwhile.
        if (failure instanceof StaleContentException) void this.load(signedIn);
        else if (language === this.#language) show({ failure });
        else show({ failure, books: null });
      },
    );
    await Promise.all([recent, learning, catalog]);
    show({ loading: false });
  }
}
