/** How often something may be done within a while. */
export class Allowance {
  readonly #times = new Map<string, readonly number[]>();
  readonly #atMost: number;
  readonly #within: number;

  constructor(atMost: number, within: number) {
    this.#atMost = atMost;
    this.#within = within;
  }

  /** Counts one more time, or gives the milliseconds until there may be one. */
  take(who: string): number {
    const now = Date.now();
    const recent = (this.#times.get(who) ?? []).filter((time) => time > now - this.#within);
    const oldest = recent.at(-this.#atMost);
    if (oldest !== undefined) return oldest + this.#within - now;
    this.#times.set(who, [...recent, now]);
    return 0;
  }

  giveBack(who: string): void {
    this.#times.delete(who);
  }
}
