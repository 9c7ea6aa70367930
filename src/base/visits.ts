/** One stay at something (a page, a book, a language, a user). Ask `over` after every `await`. */
export interface Visit {
  readonly over: boolean;
  /** Aborts when the visit is over, for functions that take a signal. */
  readonly signal: AbortSignal;
}

/**
 * Keeps late answers out. Each `begin` ends the visit before it, so that work which still runs for the older one
 * finds `visit.over` and drops its answer.
 *
 *     const visit = this.#visits.begin();
 *     const book = await load();
 *     if (visit.over) return;
 */
export class Visits {
  #current: AbortController | undefined;

  begin(): Visit {
    this.end();
    const controller = new AbortController();
    this.#current = controller;
    return {
      get over() {
        return controller.signal.aborted;
      },
      signal: controller.signal,
    };
  }

  end(): void {
    this.#current?.abort();
    this.#current = undefined;
  }
}
