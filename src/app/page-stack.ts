import { Store, type Observable } from '../base/store';

export interface PageEntry {
  /** Stands for the page's life: the same id is the same page, whatever its address becomes. */
  readonly id: string;
  /** Pages with the same key are one page at another address. */
  readonly key: string;
  readonly location: string;
  readonly extra?: unknown;
}

/** Where a location leads once all redirects are followed. */
export interface Destination {
  readonly key: string;
  readonly location: string;
}

export type FindDestination = (location: string, extra: unknown) => Destination;

/** The part of the browser's history that the stack uses. */
export interface HistoryHost {
  readonly state: unknown;
  pushState(state: unknown, unused: string, location: string): void;
  replaceState(state: unknown, unused: string, location: string): void;
  go(delta: number): void;
  /** The address the history stands at, without its origin. */
  location(): string;
  onMove(listener: (state: unknown) => void): () => void;
}

/** What each entry of the browser's history remembers, so that back, forward and a reload bring the stack back. */
interface Step {
  readonly stack: readonly PageEntry[];
  readonly index: number;
}

/** Pages that lie on one another, in step with the browser's history. */
export class PageStack {
  readonly #history: HistoryHost;
  readonly #find: FindDestination;
  readonly #stack: Store<readonly PageEntry[]>;
  readonly #results = new Map<string, (value: unknown) => void>();
  readonly #guards = new Map<string, () => Promise<boolean>>();
  readonly #stopListening: () => void;
  #step: Step;
  #closingWith: { readonly id: string; readonly value: unknown } | undefined;
  /** Moves that the stack itself makes to undo one, each with what waits for its arrival. */
  readonly #ownMoves: (() => void)[] = [];
  #leaveFreely = false;
  #asking = false;

  constructor(history: HistoryHost, find: FindDestination) {
    this.#history = history;
    this.#find = find;
    const kept = readStep(history.state);
    const top = kept?.stack.at(-1);
    const destination = find(history.location(), top?.extra);
    if (kept && top && top.location === destination.location) {
      this.#step = kept;
    } else {
      this.#step = { stack: this.#enter(destination, undefined, []), index: kept?.index ?? 0 };
      history.replaceState(this.#step, '', destination.location);
    }
    this.#stack = new Store(this.#step.stack);
    this.#stopListening = history.onMove((state) => this.#moved(state));
  }

  get stack(): Observable<readonly PageEntry[]> {
    return this.#stack;
  }

  get location(): string {
    return this.#step.stack.at(-1)?.location ?? '/';
  }

  go(location: string, extra?: unknown): void {
    const destination = this.#find(location, extra);
    const stack = this.#enter(destination, extra, this.#step.stack);
    // The same address again is the same place in the history.
    if (destination.location === this.location) this.#replaceStep(stack);
    else this.#pushStep(stack);
  }

  push(location: string, extra?: unknown): Promise<unknown> {
    const { key, location: found } = this.#find(location, extra);
    const entry = newEntry(key, found, extra);
    return new Promise((resolve) => {
      this.#results.set(entry.id, resolve);
      this.#pushStep([...this.#step.stack, entry]);
    });
  }

  /** Closes the page if it is on top; a page that is covered or gone has nothing to close. */
  close(id: string, value?: unknown): void {
    const { stack } = this.#step;
    if (stack.at(-1)?.id !== id || stack.length < 2 || this.#closingWith) return;
    this.#closingWith = { id, value };
    this.#leaveFreely = true;
    // Every page on top was pushed, so the entry before this one shows the page below.
    this.#history.go(-1);
  }

  async back(id: string, otherwise: string): Promise<void> {
    if (this.#step.stack.at(-1)?.id !== id || !(await this.#mayLeave(id))) return;
    if (this.#step.stack.length > 1) this.close(id);
    else this.go(otherwise);
  }

  /** Another address for the same page. */
  replace(id: string, location: string): void {
    const stack = this.#step.stack.map((entry) => (entry.id === id ? { ...entry, location } : entry));
    if (stack.at(-1)?.id === id) this.#replaceStep(stack);
    else this.#apply({ ...this.#step, stack });
  }

  guard(id: string, mayLeave: () => Promise<boolean>): () => void {
    this.#guards.set(id, mayLeave);
    return () => {
      if (this.#guards.get(id) === mayLeave) this.#guards.delete(id);
    };
  }

  /** Looks again whether the page on top may be shown: after a sign-in, a sign-out, a change of switches. */
  refresh(): void {
    const top = this.#step.stack.at(-1);
    if (!top) return;
    const destination = this.#find(top.location, top.extra);
    if (destination.location === top.location) return;
    this.#replaceStep(this.#enter(destination, undefined, []));
  }

  dispose(): void {
    this.#stopListening();
  }

  /** A new stack; its page is the lowest of the current one if that has the same key. */
  #enter({ key, location }: Destination, extra: unknown, [lowest]: readonly PageEntry[]): readonly PageEntry[] {
    const entry = newEntry(key, location, extra);
    return [lowest?.key === key ? { ...entry, id: lowest.id } : entry];
  }

  #pushStep(stack: readonly PageEntry[]): void {
    const step = { stack, index: this.#step.index + 1 };
    this.#inPlace(() => this.#history.pushState(step, '', stack.at(-1)?.location ?? '/'));
    this.#apply(step);
  }

  #replaceStep(stack: readonly PageEntry[]): void {
    const step = { stack, index: this.#step.index };
    this.#inPlace(() => this.#history.replaceState(step, '', stack.at(-1)?.location ?? '/'));
    this.#apply(step);
  }

  /** While a move is being undone the browser stands at the entry of another page, which must not be written over. */
  #inPlace(write: () => void): void {
    const arrived = this.#ownMoves.pop();
    if (!arrived) return write();
    this.#ownMoves.push(() => {
      write();
      arrived();
    });
  }

  #moved(state: unknown): void {
    const arrived = this.#ownMoves.shift();
    if (arrived) {
      arrived();
      return;
    }
    const step = readStep(state);
    if (!step) {
      // An address typed by hand, with a `#` for example, made an entry that isn't ours.
      const destination = this.#find(this.#history.location(), undefined);
      this.#replaceStep(this.#enter(destination, undefined, this.#step.stack));
      return;
    }
    const top = this.#step.stack.at(-1);
    const leaves = top && !step.stack.some((entry) => entry.id === top.id);
    if (leaves && !this.#leaveFreely && this.#guards.has(top.id)) {
      // The browser has already moved: go back to where the page stands, and ask there.
      const away = step.index - this.#step.index;
      // Browsers drop a move that is asked for while another one is on its way.
      const back = new Promise<void>((resolve) => this.#ownMoves.push(resolve));
      this.#history.go(-away);
      void Promise.all([this.#mayLeave(top.id), back]).then(([may]) => {
        if (!may) return;
        this.#leaveFreely = true;
        this.#history.go(away);
      });
      return;
    }
    this.#leaveFreely = false;
    this.#apply(step);
    // The page that is shown again may have closed its doors meanwhile, by a sign-out for example.
    this.refresh();
  }

  async #mayLeave(id: string): Promise<boolean> {
    const guard = this.#guards.get(id);
    if (!guard) return true;
    if (this.#asking) return false;
    this.#asking = true;
    try {
      return (await guard()) && this.#step.stack.at(-1)?.id === id;
    } finally {
      this.#asking = false;
    }
  }

  #apply(step: Step): void {
    const gone = this.#step.stack.filter((entry) => !step.stack.some(({ id }) => id === entry.id));
    this.#step = step;
    this.#stack.set(step.stack);
    const closed = this.#closingWith;
    this.#closingWith = undefined;
    for (const { id } of gone) {
      this.#results.get(id)?.(closed?.id === id ? closed.value : undefined);
      this.#results.delete(id);
      this.#guards.delete(id);
    }
  }
}

function newEntry(key: string, location: string, extra: unknown): PageEntry {
  const entry = { id: crypto.randomUUID(), key, location };
  return extra === undefined ? entry : { ...entry, extra };
}

function readStep(state: unknown): Step | undefined {
  const step = state as Partial<Step> | null | undefined;
  return Array.isArray(step?.stack) && step.stack.length > 0 && typeof step.index === 'number'
    ? { stack: step.stack, index: step.index }
    : undefined;
}

export function browserHistory(): HistoryHost {
  return {
    get state(): unknown {
      return history.state;
    },
    pushState: (state, unused, location) => history.pushState(state, unused, location),
    replaceState: (state, unused, location) => history.replaceState(state, unused, location),
    go: (delta) => history.go(delta),
    location: () => location.pathname + location.search,
    onMove(listener) {
      const moved = (event: PopStateEvent) => listener(event.state);
      addEventListener('popstate', moved);
      return () => removeEventListener('popstate', moved);
    },
  };
}
