/** Adds up the time for which it runs, whatever happens to timers meanwhile. */
export class Stopwatch {
  #total = 0;
  #since: number | null = null;

  get elapsed(): number {
    return this.#total + (this.#since === null ? 0 : performance.now() - this.#since);
  }

  get runs(): boolean {
    return this.#since !== null;
  }

  run(on: boolean): void {
    if (on === this.runs) return;
    this.#total = this.elapsed;
    this.#since = on ? performance.now() : null;
  }

  /** Goes on from here. */
  set(total: number): void {
    this.#total = total;
    if (this.runs) this.#since = performance.now();
  }
}
