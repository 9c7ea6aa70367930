/*
 * What the app uses and its oldest browsers lack. README.md names them, and `scripts/build/oldest-browsers.ts` has the build
 * write for them.
 */

function lend<T extends object>(browser: T, missing: Partial<T> & ThisType<T>): void {
  for (const [name, lent] of Object.entries(Object.getOwnPropertyDescriptors(missing))) {
    if (!(name in browser)) Object.defineProperty(browser, name, lent);
  }
}

lend(URL, {
  canParse(address, base) {
    try {
      return Boolean(new URL(address, base));
    } catch {
      return false;
    }
  },
});

lend(URLSearchParams.prototype, {
  get size() {
    return [...this].length;
  },
});

lend(AbortSignal, {
  any(signals) {
    const any = new AbortController();
    for (const signal of signals) {
      const end = () => any.abort(signal.reason);
      if (signal.aborted) end();
      else signal.addEventListener('abort', end, any);
    }
    return any.signal;
  },
});

lend(Element.prototype, {
  checkVisibility() {
    return this.getClientRects().length > 0;
  },
});
