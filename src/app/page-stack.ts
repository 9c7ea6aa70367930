import { Store, type Observable } from '../base/store';
import type { LeaveGuard } from '../ui/pages';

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
  /** Where the way back leads for a user who comes from outside; null where it leads out of the app. */
  readonly before: Destination | null;
  /** A main page takes the place of the one before; any other lies on it. */
  readonly main: boolean;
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
  /** Closes the uppermost dialog, as Escape would; false when none is open. */
  closeDialog(): boolean;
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
  readonly #lives = new Map<string, AbortController>();
  readonly #guards = new Map<string, LeaveGuard>();
  #step: Step;
  #closing = false;
  /** Moves that the stack itself makes to undo one, each with what waits for its arrival. */
  readonly #ownMoves: (() => void)[] = [];
  #leaveFreely = false;
  #asking = false;
  /** The link that is followed once the page on top may be left. */
  #link = '/';

  constructor(history: HistoryHost, find: FindDestination) {
    this.#history = history;
    this.#find = find;
    const kept = readStep(history.state);
    const top = kept?.stack.at(-1);
    const destination = find(history.location(), top?.extra);
    this.#step = kept ?? { stack: [], index: 0 };
    this.#stack = new Store(this.#step.stack);
    if (top?.location !== destination.location) this.#arrive(destination);
  }

  get stack(): Observable<readonly PageEntry[]> {
    return this.#stack;
  }

  get location(): string {
    return this.#step.stack.at(-1)?.location ?? '/';
  }

  /** The shelf lies lowest, and another main page above it: the way back leads from there to the shelf, and then out. */
  go(location: string, extra?: unknown): void {
    const destination = this.#find(location, extra);
    const top = this.#step.stack.at(-1);
    // The same address again is the same place in the history.
    if (destination.location === top?.location) {
      this.#replaceStep([...this.#step.stack.slice(0, -1), { ...newEntry(destination, extra), id: top.id }]);
      return;
    }
    const stack = [this.#enter(destination, extra)];
    const place = destination.before ? 1 : 0;
    if (this.#step.index < place) return this.#pushStep(stack);
    this.#goDown(place);
    this.#replaceStep(stack);
  }

  /**
   * Like `go`, for a user who comes from outside: the pages below are there to go back to. A link to the page on top
   * keeps it; any other asks that page whether it may be left. Of several links the last one counts.
   */
  async follow(location: string): Promise<void> {
    const destination = this.#find(location, undefined);
    const top = this.#step.stack.at(-1);
    if (destination.location === top?.location) return;
    if (destination.key === top?.key) return this.replace(top.id, destination.location);
    this.#link = location;
    if (top && this.#guards.has(top.id) && !(await this.#mayLeave(top.id, { byLink: true }))) return;
    this.#arrive(this.#find(this.#link, undefined));
  }

  push(location: string, extra?: unknown): Promise<void> {
    const entry = newEntry(this.#find(location, extra), extra);
    this.#pushStep([...this.#step.stack, entry]);
    const closed = this.closed(entry.id);
    return new Promise((resolve) => closed.addEventListener('abort', () => resolve()));
  }

  /** Aborts when the page has closed. */
  closed(id: string): AbortSignal {
    const life = this.#lives.get(id) ?? new AbortController();
    if (this.#step.stack.some((entry) => entry.id === id)) this.#lives.set(id, life);
    else life.abort();
    return life.signal;
  }

  /** Closes the page if it is on top; a page that is covered or gone has nothing to close. */
  close(id: string): void {
    const { stack } = this.#step;
    if (stack.at(-1)?.id !== id || stack.length < 2 || this.#closing) return;
    this.#closing = true;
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

  guard(id: string, mayLeave: LeaveGuard): () => void {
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
    if (destination.location !== top.location) this.#arrive(destination);
  }

  /** Starts over at this place, or where it leads now: another user's pages are not the ones of the last. */
  restart(location = this.location): void {
    this.#arrive(this.#find(location, undefined));
  }

  /** Follows the browser's own moves, until the function that it returns is called. */
  listen(): () => void {
    return this.#history.onMove((state) => this.#moved(state));
  }

  /** A page that begins a new stack. It is the lowest of the current one if that has the same key. */
  #enter(destination: Destination, extra?: unknown): PageEntry {
    const entry = newEntry(destination, extra);
    const [lowest] = this.#step.stack;
    return lowest?.key === destination.key ? { ...entry, id: lowest.id } : entry;
  }

  /** Starts over, in the place of all pages that lie there: the way back doesn't lead to them. */
  #arrive(destination: Destination): void {
    this.#goDown(0);
    const [lowest = [], ...above] = stacksTo(destination);
    this.#replaceStep(lowest);
    for (const stack of above) this.#pushStep(stack);
  }

  #goDown(index: number): void {
    const over = this.#step.index - index;
    if (over === 0) return;
    // Browsers drop a move that is asked for while another one is on its way.
    this.#inPlace(() => this.#history.go(-over));
    this.#ownMoves.push(() => undefined);
    this.#step = { ...this.#step, index };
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
      arrived();
      write();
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
      this.#step = { ...this.#step, index: this.#step.index + 1 };
      this.#arrive(this.#find(this.#history.location(), undefined));
      return;
    }
    const away = step.index - this.#step.index;
    if (away < 0 && !this.#leaveFreely && this.#history.closeDialog()) {
      this.#ownMoves.push(() => undefined);
      this.#history.go(-away);
      return;
    }
    const top = this.#step.stack.at(-1);
    const leaves = top && !step.stack.some((entry) => entry.id === top.id);
    if (leaves && !this.#leaveFreely && this.#guards.has(top.id)) {
      // The browser has already moved: go back to where the page stands, and ask there.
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

  async #mayLeave(id: string, way = { byLink: false }): Promise<boolean> {
    const guard = this.#guards.get(id);
    if (!guard) return true;
    if (this.#asking) return false;
    this.#asking = true;
    try {
      return (await guard(way)) && this.#step.stack.at(-1)?.id === id;
    } finally {
      this.#asking = false;
    }
  }

  #apply(step: Step): void {
    const gone = this.#step.stack.filter((entry) => !step.stack.some(({ id }) => id === entry.id));
    this.#step = step;
    this.#stack.set(step.stack);
    this.#closing = false;
    for (const { id } of gone) {
      this.#lives.get(id)?.abort();
      this.#lives.delete(id);
      this.#guards.delete(id);
    }
  }
}

/** The pages as they would lie had the user walked to this one from within the app. */
function stacksTo(destination: Destination): readonly (readonly PageEntry[])[] {
  const before = destination.before ? stacksTo(destination.before) : [];
  const below = destination.main ? [] : (before.at(-1) ?? []);
  return [...before, [...below, newEntry(destination)]];
}

function newEntry({ key, location }: Destination, extra?: unknown): PageEntry {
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
    // Links that were put together by hand can have extra slashes. Two at the beginning would name another host.
    location: () => `/${location.pathname.split('/').filter(Boolean).join('/')}${location.search}`,
    onMove(listener) {
      const moved = (event: PopStateEvent) => listener(event.state);
      addEventListener('popstate', moved);
      return () => removeEventListener('popstate', moved);
    },
    closeDialog() {
      const dialog = [...document.querySelectorAll('dialog:modal')].at(-1);
      dialog?.dispatchEvent(new Event('cancel', { cancelable: true }));
      return dialog !== undefined;
    },
  };
}
