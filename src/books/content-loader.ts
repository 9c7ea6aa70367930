import { Loader } from '../base/loader';
import type { Visit } from '../base/visits';
import { StaleContentException, type ContentLocalePreference } from './content-locale-preference';

interface ContentLoaderParts<T> {
  readonly preference: ContentLocalePreference;
  /** Absent for what belongs to no single book. */
  readonly bookKey?: string;
  readonly ask: (visit: Visit) => Promise<T>;
}

/** Loads what the service explains in the user's language, and again whenever that or the edition of the book changes. */
export class ContentLoader<T> extends Loader<T> {
  readonly preference: ContentLocalePreference;
  readonly bookKey: string | undefined;
  readonly #key: () => string;
  /** The language and edition of the last question; null before the first. */
  #asked: string | null = null;

  constructor({ preference, bookKey, ask }: ContentLoaderParts<T>) {
    super(async (visit) => {
      for (;;) {
        const asked = this.#key();
        this.#asked = asked;
        try {
          return await ask(visit);
        } catch (failure) {
          if (!(failure instanceof StaleContentException) || visit.over || this.#key() === asked) throw failure;
        }
      }
    });
    this.preference = preference;
    this.bookKey = bookKey;
    this.#key = () => preference.contentLocaleKey(bookKey);
  }

  /** Follows changes until the function that it returns is called. What wasn't loaded before isn't loaded for them. */
  follow(): () => void {
    const look = () => void (this.#changed && this.load());
    look();
    return this.preference.state.subscribe(look);
  }

  override load(): Promise<void> {
    if (this.#changed) this.clear();
    return super.load();
  }

  /** Whether what is shown, or on its way, is in another language or edition than the one that is wanted now. */
  get #changed(): boolean {
    return this.#asked !== null && this.#asked !== this.#key();
  }
}
