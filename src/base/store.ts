/** A value that others can watch. Replace the value, never change it in place. */
export interface Observable<T> {
  readonly get: () => T;
  /** Returns the function that ends the subscription. */
  readonly subscribe: (listener: () => void) => () => void;
}

export class Store<T> implements Observable<T> {
  readonly #listeners = new Set<() => void>();
  #value: T;

  constructor(value: T) {
    this.#value = value;
  }

  // Arrow functions, so that `subscribe` and `get` can be handed over as they are.
  readonly get = (): T => this.#value;

  readonly subscribe = (listener: () => void): (() => void) => {
    // A wrapper, so that the same function subscribed twice is also removed one at a time.
    const own = () => listener();
    this.#listeners.add(own);
    return () => this.#listeners.delete(own);
  };

  set(value: T): void {
    if (Object.is(value, this.#value)) return;
    this.#value = value;
    this.notify();
  }

  update(change: (value: T) => T): void {
    this.set(change(this.#value));
  }

  /** Tells the listeners although the value is the same, because something else that they show has changed. */
  notify(): void {
    // A copy, because listeners may come and go while they are told.
    const told = [...this.#listeners];
    for (const listener of told) listener();
  }
}
