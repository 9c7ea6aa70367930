/*
 * Drives a `PageStack` against a simulated browser history and compares its list of pages with the
 * entry where the history ends up. `beforeEach` gives each test a new history at `/` and a stack
 * that listens to it. `go` and `restart` change the list at once, but a move of the history
 * arrives in a later timer, so a test that causes one waits with `settled` or for a page's
 * promise. `find` reads `signedIn`, so a change of it shows only at the stack's next lookup.
 */
import { beforeEach, expect, test } from 'vitest';
import { PageStack, type FindDestination, type HistoryHost } from './page-stack';

/** A browser's history with its habits: moves are announced later and one at a time, a push drops what lay ahead. */
class TestHistory implements HistoryHost {
  entries: { state: unknown; location: string }[];
  position = 0;
  dialogs = 0;
  #moving = false;
  #listeners = new Set<(state: unknown) => void>();

  constructor(location: string) {
    this.entries = [{ state: null, location }];
  }

  get state() {
    return this.entries[this.position]?.state;
  }

  pushState(state: unknown, _: string, location: string) {
    // The clone stands for the browser's own copy of a state: what a move brings back equals the
    // pushed step but is another object, so pages have to be matched by id.
    this.entries = [...this.entries.slice(0, this.position + 1), { state: structuredClone(state), location }];
    this.position += 1;
  }

  replaceState(state: unknown, _: string, location: string) {
    this.entries[this.position] = { state: structuredClone(state), location };
  }

  go(delta: number) {
    // A second move is dropped while the first is on its way, so a stack that didn't queue its
    // moves would end at the wrong entry.
    if (this.#moving) return;
    this.#moving = true;
    setTimeout(() => {
      this.#moving = false;
      // A move past either end is not announced. `go(0)` is, with the state of the entry where the
      // history already stands.
      if (!this.entries[this.position + delta]) return;
      this.position += delta;
      this.#listeners.forEach((listener) => listener(this.state));
    });
  }

  location() {
    return this.entries[this.position]?.location ?? '';
  }

  onMove(listener: (state: unknown) => void) {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  closeDialog() {
    // Counts down to 0 and no further: with one dialog open, the first call gives true and the
    // next false.
    return this.dialogs > 0 && this.dialogs-- > 0;
  }
}

let signedIn = true;
const shelf = { key: '/', location: '/', main: true, before: null };
const find: FindDestination = (location) => {
  if (!signedIn) return { key: '/login', location: '/login', main: false, before: null };
  if (location === '/login') return find('/learn/panda', undefined);
  // The key leaves out the query, so `/learn/panda?page=2` and `/learn/panda?page=4` are one page
  // at two addresses.
  const key = location.split('?')[0] ?? '';
  return { key, location, main: ['/', '/me', '/wordbook'].includes(key), before: key === '/' ? null : shelf };
};

/** Lets every move arrive, and those that follow from it. */
const settled = async () => {
  // One turn would not do: undoing a move takes a timer of its own, and leaving after consent
  // takes another.
  for (let turn = 0; turn < 10; turn += 1) await new Promise((resolve) => setTimeout(resolve));
};
const locations = (stack: PageStack) => stack.stack.get().map((entry) => entry.location);
const top = (stack: PageStack) => stack.stack.get().at(-1)?.id ?? '';

let history: TestHistory;
let pages: PageStack;
let stopListening: () => void;

const openPages = () => {
  const stack = new PageStack(history, find);
  stopListening = stack.listen();
  return stack;
};

beforeEach(() => {
  signedIn = true;
  history = new TestHistory('/');
  pages = openPages();
});

test('a caller that opened a page knows when it has closed, and the page below is the same one as before', async () => {
  const lowest = top(pages);
  const closed = pages.push('/learn/panda');
  expect(locations(pages)).toEqual(['/', '/learn/panda']);
  pages.close(top(pages));
  await closed;
  expect(top(pages)).toBe(lowest);
  expect(history.location()).toBe('/');
});

test("the browser's own back closes a page, and forward opens it again", async () => {
  const closed = pages.push('/learn/panda');
  history.go(-1);
  await closed;
  history.go(1);
  await settled();
  expect(locations(pages)).toEqual(['/', '/learn/panda']);
});

test('turning the pages of a book does not fill the history', async () => {
  void pages.push('/learn/panda');
  const book = top(pages);
  for (const page of [2, 3, 4]) pages.replace(book, `/learn/panda?page=${page}`);
  expect(history.location()).toBe('/learn/panda?page=4');
  expect(top(pages)).toBe(book);
  // Each turned page wrote over the same entry, so one step back leaves the book instead of
  // showing page 3.
  history.go(-1);
  await settled();
  expect(locations(pages)).toEqual(['/']);
});

test('a reload brings back the whole stack, and its top still closes onto the page below', async () => {
  void pages.push('/learn/panda');
  // Without this the old stack would answer the same moves as the new one, which takes its pages
  // from the state of the current entry.
  stopListening();
  const reloaded = openPages();
  expect(locations(reloaded)).toEqual(['/', '/learn/panda']);
  reloaded.close(top(reloaded));
  await settled();
  expect(locations(reloaded)).toEqual(['/']);
});

test('going to a place that is already open keeps its page', () => {
  const lowest = top(pages);
  // The key is still `/`, so the lowest page keeps its id. `/me` has another key and gets a new
  // one.
  pages.go('/?level=advanced');
  expect(top(pages)).toBe(lowest);
  pages.go('/me');
  expect(top(pages)).not.toBe(lowest);
});

test('the way back leads from each main page to the shelf, and from there out of the app', async () => {
  void pages.push('/learn/panda');
  // Nothing is awaited between these calls, so what follows a step down to `/` has to queue until
  // that move arrives.
  for (const location of ['/wordbook', '/me', '/', '/me', '/wordbook', '/', '/me']) pages.go(location);
  await settled();
  expect([locations(pages), history.position]).toEqual([['/me'], 1]);
  history.go(-1);
  await settled();
  expect([locations(pages), history.position]).toEqual([['/'], 0]);
  pages.go('/wordbook');
  void pages.push('/learn/panda');
  pages.go('/');
  await settled();
  expect([locations(pages), history.position, history.location()]).toEqual([['/'], 0, '/']);
  void pages.push('/learn/panda');
  void pages.follow('/wordbook');
  await settled();
  expect([locations(pages), history.position]).toEqual([['/wordbook'], 1]);
  // As a browser does for an address with `#`.
  history.pushState(null, '', '/me');
  // Only announces the entry with the null state. The stack counts it as one step more, from 1 to
  // 2, goes down by two and builds shelf and `/me` again, which ends at 1.
  history.go(0);
  await settled();
  expect([locations(pages), history.position]).toEqual([['/me'], 1]);
});

test('the browser’s way back closes a dialog first, and then its page', async () => {
  void pages.push('/learn/panda');
  history.dialogs = 1;
  // The history already stands at 0 when the stack hears of it. It closes the dialog and moves
  // forward again, so page and address stay.
  history.go(-1);
  await settled();
  expect([locations(pages), history.location(), history.dialogs]).toEqual([['/', '/learn/panda'], '/learn/panda', 0]);
  history.go(-1);
  await settled();
  expect(locations(pages)).toEqual(['/']);
});

test('a page that guards its exit is left only with its consent, whichever way the user goes back', async () => {
  let answer = false;
  let asked = 0;
  void pages.push('/learn/panda');
  const book = top(pages);
  pages.guard(book, async () => (asked++, answer));
  history.go(-1);
  await settled();
  await pages.back(book, '/');
  expect(locations(pages)).toEqual(['/', '/learn/panda']);
  expect(history.location()).toBe('/learn/panda');
  answer = true;
  history.go(-1);
  await settled();
  await settled();
  expect(locations(pages)).toEqual(['/']);
  // Two refusals, to the browser's back and to `back`, and one consent. The move that is repeated
  // after the consent doesn't ask a fourth time.
  expect(asked).toBe(3);
});

test('a link to the open book moves within it, and one to another asks first', async () => {
  void pages.push('/learn/panda?page=3');
  const book = top(pages);
  let mayLeave = false;
  pages.guard(book, async () => mayLeave);
  await pages.follow('/learn/panda?page=7');
  expect([top(pages), ...locations(pages)]).toEqual([book, '/', '/learn/panda?page=7']);
  await pages.follow('/learn/moon');
  expect(top(pages)).toBe(book);
  mayLeave = true;
  // While the page asks, another link comes.
  const first = pages.follow('/learn/sun');
  // This call returns without asking again, but its location replaces `/learn/sun` as the link
  // that the first call follows once it has consent.
  await pages.follow('/learn/moon');
  await first;
  expect(locations(pages)).toEqual(['/', '/learn/moon']);
});

test('a book whose page turns while the user is already leaving it is left all the same', async () => {
  void pages.push('/learn/moon');
  const id = top(pages);
  pages.guard(id, async () => {
    // Runs while the history stands at the shelf's entry. The write has to wait for the return to
    // the book's entry, or it would overwrite `/`.
    pages.replace(id, '/learn/moon?page=2');
    return true;
  });
  history.go(-1);
  await settled();
  expect(locations(pages)).toEqual(['/']);
  expect(history.entries.map(({ location }) => location)).toEqual(['/', '/learn/moon?page=2']);
});

test('signing out closes every page and leaves no way back to them', async () => {
  pages.go('/me');
  const result = pages.push('/learn/panda');
  signedIn = false;
  pages.restart();
  // The list changes at once, though the history still stands at 2 until its move down arrives.
  expect(locations(pages)).toEqual(['/login']);
  await result;
  await settled();
  expect([history.position, history.location()]).toEqual([0, '/login']);
  // The entry of `/me` still lies ahead. Moving there brings its pages back for a moment, then the
  // stack looks up `/me` again and is led to `/login`.
  history.go(1);
  await settled();
  expect(locations(pages)).toEqual(['/login']);
});

test('a user who comes from outside finds the shelf below, also after signing in on the way', async () => {
  expect(locations(new PageStack(new TestHistory('/learn/panda'), find))).toEqual(['/', '/learn/panda']);

  signedIn = false;
  history = new TestHistory('/learn/panda');
  pages = openPages();
  void pages.push('/login');
  signedIn = true;
  pages.restart();
  await settled();
  // The sign-in page's entries are gone: the stack went down to 0, wrote the shelf there and
  // pushed the book, which dropped what lay ahead.
  expect(history.entries.map(({ location }) => location)).toEqual(['/', '/learn/panda']);
  history.go(-1);
  await settled();
  expect(locations(pages)).toEqual(['/']);
  void pages.follow('/learn/moon');
  expect(locations(pages)).toEqual(['/', '/learn/moon']);
  // A main page takes the place of the shelf, and leads back to it.
  history = new TestHistory('/me');
  pages = openPages();
  expect(locations(pages)).toEqual(['/me']);
  history.go(-1);
  await settled();
  expect(locations(pages)).toEqual(['/']);
});
