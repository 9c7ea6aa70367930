import { Store, type Observable } from '../base/store';

/** Knows whether a sign-in is under way, during which the service region must not change. */
export class RegionConsentGate {
  readonly #authorizations = new Store(0);

  /** How many sign-ins are under way. */
  get authorizations(): Observable<number> {
    return this.#authorizations;
  }

  async runAuthorization<T>(action: () => Promise<T>): Promise<T> {
    this.#authorizations.update((running) => running + 1);
    try {
      return await action();
    } finally {
      this.#authorizations.update((running) => running - 1);
    }
  }
}
