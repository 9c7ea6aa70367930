import { SingleFlight } from './single-flight';
import { Store, type Observable } from './store';
import { Visits, type Visit } from './visits';

export interface Loaded<T> {
  /** The newest content. It stays while the loader asks again, also when that fails. Null before the first answer. */
  readonly content: T | null;
  /** Why the last try failed. It stays while the next one runs. */
  readonly failure: unknown;
  readonly loading: boolean;
}

const nothing = { content: null, failure: null, loading: false };

/**
 * Something that must be fetched before it can be shown, and can be asked for again:
 *
 *     const profile = new Loader(() => api.get('/api/user/profile', userProfile));
 *     void profile.load();
 *     <LoadView loader={profile}>{(user) => <h1>{user.name}</h1>}</LoadView>
 */
export class Loader<T> {
  readonly #ask: (visit: Visit) => Promise<T>;
  readonly #state = new Store<Loaded<T>>(nothing);
  readonly #flight = new SingleFlight<void>();
  readonly #visits = new Visits();

  /** `ask` can look at `visit` to stop early when its answer is no longer needed. */
  constructor(ask: (visit: Visit) => Promise<T>) {
    this.#ask = ask;
  }

  get state(): Observable<Loaded<T>> {
    return this.#state;
  }

  /** Asks, or joins a request that is on its way. Never rejects: a failure goes into the state. */
  load(): Promise<void> {
    return this.#flight.join(() => this.#load());
  }

  /** Asks a new question, for example after the user changed a search. An answer to the old one is dropped. */
  reload(): Promise<void> {
    this.#flight.forget();
    return this.load();
  }

  /** Drops the answer that is on its way. What is shown stays. */
  stop(): void {
    this.#visits.end();
    this.#flight.forget();
    this.#state.update((state) => (state.loading ? { ...state, loading: false } : state));
  }

  /** Drops what is shown and the answer that is on its way, because both are out of date. */
  clear(): void {
    this.stop();
    this.#state.set(nothing);
  }

  /** For content that came with another answer. A request that is still on its way would bring an older one. */
  show(content: T): void {
    this.stop();
    this.#state.set({ ...nothing, content });
  }

  /** For what the user does to the content here, such as removing a word. */
  change(edit: (content: T) => T): void {
    this.#state.update((state) => (state.content === null ? state : { ...state, content: edit(state.content) }));
  }

  /** For a failure that is found only after the content has arrived. */
  fail(failure: unknown): void {
    this.clear();
    this.#state.set({ ...nothing, failure });
  }

  async #load(): Promise<void> {
    const visit = this.#visits.begin();
    this.#state.update((state) => ({ ...state, loading: true }));
    try {
      const content = await this.#ask(visit);
      if (!visit.over) this.#state.set({ content, failure: null, loading: false });
    } catch (failure) {
      if (!visit.over) this.#state.update(({ content }) => ({ content, failure, loading: false }));
    }
  }
}
