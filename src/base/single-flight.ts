/** One run at a time: every caller that asks while it runs joins it. Forgotten when it ends, well or badly. */
export class SingleFlight<T> {
  #running: Promise<T> | undefined;

  join(start: () => Promise<T>): Promise<T> {
    if (this.#running) return this.#running;
    const flight = (async () => start())().finally(() => {
      if (this.#running === flight) this.#running = undefined;
    });
    this.#running = flight;
    return flight;
  }

  get running(): Promise<T> | undefined {
    return this.#running;
  }

  /** The run goes on for those who joined it; the next caller starts a new one. */
  forget(): void {
    this.#running = undefined;
  }
}
