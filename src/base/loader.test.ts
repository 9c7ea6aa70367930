/*
 * Plays `Loader` and `MorePages` against a service that answers on command, so that answers can
 * come late or in the wrong order. Each call of `ask` adds a question, and the tests settle
 * questions by their place in the list. Awaiting the promise of a load lets its result reach the
 * state before it is compared.
 */
import { expect, test, vi } from 'vitest';
import { Loader } from './loader';
import { MorePages, type ListPage } from './more-pages';

/** A service that answers when the test wants it. */
function service<T>() {
  // Holds both ends of each promise in the order of asking, so that a test can answer the second
  // question before the first.
  const questions: { readonly answer: (value: T) => void; readonly refuse: (reason: unknown) => void }[] = [];
  const ask = () => new Promise<T>((answer, refuse) => questions.push({ answer, refuse }));
  return { questions, ask };
}

const offline = new Error('offline');

test('what is shown stays while it is asked for again, and when that fails', async () => {
  const { questions, ask } = service<string>();
  const loader = new Loader(ask);
  const first = loader.load();
  questions[0]?.refuse(offline);
  // This resolves although the request was refused, because `load` puts the failure into the
  // state.
  await first;
  expect(loader.state.get()).toEqual({ content: null, failure: offline, loading: false });
  const second = loader.load();
  expect(loader.state.get()).toEqual({ content: null, failure: offline, loading: true });
  questions[1]?.answer('panda');
  await second;
  expect(loader.state.get()).toEqual({ content: 'panda', failure: null, loading: false });
  const third = loader.load();
  questions[2]?.refuse(offline);
  await third;
  expect(loader.state.get()).toEqual({ content: 'panda', failure: offline, loading: false });
});

test('equal questions are sent once; an answer that is out of date or no longer needed is dropped', async () => {
  const { questions, ask } = service<string>();
  const loader = new Loader(ask);
  const asked = [loader.load(), loader.load()];
  expect(questions).toHaveLength(1);
  // Begins a new visit with question 1, which ends that of question 0. The answer 'cat' below then
  // finds its visit over and can't replace 'cats'.
  const anew = loader.reload();
  questions[1]?.answer('cats');
  await anew;
  questions[0]?.answer('cat');
  await Promise.all(asked);
  expect(loader.state.get()).toEqual({ content: 'cats', failure: null, loading: false });
  const late = loader.load();
  loader.clear();
  questions[2]?.answer('dogs');
  await late;
  expect(loader.state.get()).toEqual({ content: null, failure: null, loading: false });
});

test('content that came with another answer takes the place of a failure, and is newer than what is on its way', async () => {
  const { questions, ask } = service<string>();
  const loader = new Loader(ask);
  const [first, second] = [loader.load(), loader.reload()];
  questions[1]?.refuse(offline);
  await second;
  const late = loader.load();
  loader.show('cat');
  // Question 1 is settled already, so answering it does nothing; 0 and 2 belong to visits that are
  // over.
  for (const question of questions) question.answer('panda');
  await Promise.all([first, late]);
  expect(loader.state.get()).toEqual({ content: 'cat', failure: null, loading: false });
});

test('further pages are added once each, not from a list that has been reloaded, and a failed one can be tried again', async () => {
  const { questions, ask } = service<ListPage<string>>();
  const from = vi.fn<(next: string | null) => Promise<ListPage<string>>>(ask);
  const list = new Loader(() => from(null));
  const more = new MorePages(list, from, (item) => item);
  const answer = async (items: readonly string[], next: string | null) => {
    questions.at(-1)?.answer({ items, next });
    await vi.waitFor(() => expect(more.state.get().loading || list.state.get().loading).toBe(false));
  };
  void more.load();
  // Without a first page there is no `next` to ask from, so the load ends before it calls `from`.
  expect(from).not.toHaveBeenCalled();
  void list.load();
  await answer(['a', 'b'], 'page 2');
  const failing = more.load();
  questions.at(-1)?.refuse(offline);
  await failing;
  expect(more.state.get().failure).toBe(offline);
  // The failure left `next` at 'page 2', so the same page is asked for again. Of its items 'b' is
  // known already and just 'c' is added.
  void more.load();
  await answer(['b', 'c'], 'page 3');
  expect(list.state.get()).toEqual({ content: { items: ['a', 'b', 'c'], next: 'page 3' }, failure: null, loading: false });

  const late = more.load();
  // Kept now, because after `list.load()` the last question is the list's. That load also clears
  // `more`, which ends the visit waiting for this page.
  const latePage = questions.at(-1);
  void list.load();
  await answer(['z'], 'page 2');
  latePage?.answer({ items: ['d'], next: null });
  await late;
  expect(list.state.get().content).toEqual({ items: ['z'], next: 'page 2' });
  expect(from.mock.calls).toEqual([[null], ['page 2'], ['page 2'], ['page 3'], [null]]);
});
