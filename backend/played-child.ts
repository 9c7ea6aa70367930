/*
 * Acts as one signed-in child by sending the requests that tapping, reading, answering, looking up
 * and collecting lead to. They all go through one method, which adds the token, renews it when it
 * has run out, and throws on every status but 200. Right and wrong answers are worked out from the
 * solution of an exercise with the same judge that the service uses. Inputs such as books and
 * exercises come from the caller.
 */
import { randomBytes } from 'node:crypto';
import type { Book } from './library/library';
import type { PlayedApp } from './played-app';
import type { Exercise, Solution } from './practice/exercise';
import { type Answer, judge } from './practice/judge';
import type { Tokens } from './server/sessions';

/**
 * 16 random bytes make 32 hexadecimal digits.
 */
const newId = (): string => randomBytes(16).toString('hex');
const now = (): string => new Date().toISOString();

/** A child at its device, for tests and for accounts with a past: does what one can do in the app, now. */
export class PlayedChild {
  readonly #app: Pick<PlayedApp, 'ask' | 'signIn'>;
  readonly #userId: number;
  #tokens: Tokens;

  private constructor(app: Pick<PlayedApp, 'ask' | 'signIn'>, userId: number, tokens: Tokens) {
    this.#app = app;
    this.#userId = userId;
    this.#tokens = tokens;
  }

  static async signedIn(
    app: Pick<PlayedApp, 'ask' | 'signIn'>,
    phone: string,
    headers?: Readonly<Record<string, string>>,
  ): Promise<PlayedChild> {
    // What is left beside the user is the pair of tokens, of which the second is needed for
    // renewing the first.
    const { user, ...tokens } = await app.signIn(phone, headers);
    return new PlayedChild(app, user.id, tokens);
  }

  // oxlint-disable-next-line typescript/no-explicit-any -- as the service answers
  async ask(path: string, body?: unknown, method?: string): Promise<any> {
    // The token is read when the request is sent, not when this function is made. That is why the
    // second call below goes out with the renewed one.
    const send = () => this.#app.ask(path, { token: this.#tokens.token, body, ...(method && { method }) });
    let answer = await send();
    // Renewed once at most: if the second try is refused as well, its status ends in the error
    // below.
    if (answer.status === 401) {
      const renewed = await this.#app.ask('/api/auth/token/refresh', { body: { refreshToken: this.#tokens.refreshToken } });
      this.#tokens = renewed.body.data;
      answer = await send();
    }
    if (answer.status !== 200) throw new Error(`${path}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return answer.body.data;
  }

  /** Taps so many sentences of a book, from the first on. */
  async hear({ key: bookKey, revisionId, story }: Book, count = 1, occurredAt = now()): Promise<void> {
    const taps = Array.from({ length: count }, (_, index) => {
      // Starts over when the count exceeds the sentences: five taps on a story of three hit the
      // indexes 0, 1, 2, 0, 1. Each tap has its own id, but all share one time.
      const contentId = story[index % story.length]?.id;
      return { eventId: newId(), bookKey, revisionId, contentId, kind: 'ORIGINAL', entry: 'READER', occurredAt };
    });
    await this.ask('/api/v1/learning/audio-taps', { ownerUserId: this.#userId, taps });
  }

  /** Opens a book and closes it; with `aloud`, every sentence was read along. What happens offline is reported later. */
  async read(book: Book, { aloud = false, from = now(), to = now() } = {}): Promise<void> {
    const { key: bookKey, revisionId } = book;
    const sessionId = newId();
    // Both events carry the same session id, and entries keep the order written here, so the start
    // is listed before the end.
    const events = Object.entries({ STARTED: from, ENDED: to }).map(([phase, occurredAt]) => {
      return { sessionId, bookKey, revisionId, phase, occurredAt };
    });
    await this.ask('/api/v1/learning/reading-boundaries', { ownerUserId: this.#userId, events });
    // Sent after the boundaries, since it refers to the session that they report.
    if (aloud) await this.ask(`/api/v1/learning/books/${bookKey}/follow-along/completions`, { revisionId, sessionId });
  }

  async answer({ key, revisionId }: Book, { id, solution }: Exercise, correct = true): Promise<void> {
    const answer = correct ? rightAnswer(solution) : wrongAnswer(solution);
    const path = `/api/v2/learning/books/${key}/exercises/${id}/attempts?contentLocale=zh-Hans`;
    // A new key each time makes each call a new attempt, even with the same answer. It holds no
    // time, so the service dates the attempt by its arrival.
    await this.ask(path, { revisionId, answer, idempotencyKey: newId() });
  }

  /** The exercises whose last answer was right. */
  async solvedIn({ key, revisionId }: Book): Promise<ReadonlySet<string>> {
    const path = `/api/v2/learning/books/${key}/exercise-attempts?contentLocale=zh-Hans&revisionId=${revisionId}`;
    // The service lists an exercise once, with its last attempt, so one that was right and then
    // wrong is missing from the result.
    const attempts: readonly { correct: boolean; exerciseId: string }[] = (await this.ask(path)).content.attempts;
    return new Set(attempts.filter(({ correct }) => correct).map(({ exerciseId }) => exerciseId));
  }

  /** Looks up one of the words that can be tapped in a book. */
  async lookUp({ key: bookKey, revisionId, story }: Book, index: number): Promise<void> {
    const words = story.flatMap((sentence) => sentence.words);
    // Any index from 0 up fits, since it wraps around: with ten words, 12 is the word at index 2.
    const word = words[index % words.length];
    const asked = { query: word?.surfaceWord, bookKey, revisionId, readerWordId: word?.readerWordId, eventId: newId() };
    await this.ask('/api/v2/dictionary/lookup?contentLocale=zh-Hans', asked);
  }

  /** Puts a word of a book into the wordbook, or takes it out. */
  async collect({ key: bookKey, revisionId, studyItems }: Book, index = 0, inWordbook = true): Promise<void> {
    const words = studyItems.filter(({ section }) => section === 'word');
    const sourceRefId = words[index % words.length]?.id;
    const state = await this.ask(`/api/v1/learning/books/${bookKey}/wordbook-state`);
    // The version is read right before the change because the operation has to name the one that
    // it builds on. A word that the state doesn't list makes this line throw.
    const { version } = state.words.find((word: { sourceRefId: string }) => word.sourceRefId === sourceRefId);
    const operation = {
      clientOperationId: `op:${this.#userId}:${newId().slice(0, 24)}`,
      sourceType: 'LEARNING_ITEM',
      bookKey,
      revisionId,
      sourceRefId,
      inWordbook,
      expectedVersion: version,
      clientUpdatedAt: now(),
    };
    await this.ask('/api/v1/learning/wordbook/sync', { operations: [operation] });
  }
}

/**
 * An answer of the right shape that is judged wrong, so that the service keeps it as an attempt
 * and doesn't refuse it as malformed.
 */
function wrongAnswer(solution: Solution): Answer {
  switch (solution.by) {
    case 'choice':
      return solution.ids.find((id) => id !== solution.right) ?? '';
    case 'order': {
      const right = rightAnswer(solution) as readonly string[];
      // Of A, B, C these are C, B, A and B, C, A. An order may still be right after such a change,
      // so the judge picks the first that isn't. With a single piece neither differs, and the
      // right answer is returned.
      const candidates = [right.toReversed(), [...right.slice(1), right[0] ?? '']];
      return candidates.find((candidate) => !judge(solution, candidate).correct) ?? right;
    }
    case 'typing':
      // One spoiled sentence is enough to fail the story; the others stay right.
      return typed(solution.sentences.map(({ id, text }, index) => [id, index === 0 ? 'Oops' : text]));
  }
}

function rightAnswer(solution: Solution): Answer {
  switch (solution.by) {
    case 'choice':
      return solution.right;
    case 'order': {
      // There may be more pieces than places, so only as many are taken as the right answer has:
      // three of five, say. Their order doesn't matter, because judging them is just a way to be
      // told the correct answer. If the judge names none, these pieces are the answer.
      const anyhow = solution.pieces.slice(0, solution.right.length).map(({ id }) => id);
      return judge(solution, anyhow).correctAnswer ?? anyhow;
    }
    case 'typing':
      return typed(solution.sentences.map(({ id, text }) => [id, text]));
  }
}

/**
 * Counts 21 seconds for each sentence, so three sentences took 63,000 milliseconds.
 */
const typed = (sentences: readonly (readonly [string, string])[]): Answer => ({
  durationMs: sentences.length * 21_000,
  sentences: Object.fromEntries(sentences),
});
