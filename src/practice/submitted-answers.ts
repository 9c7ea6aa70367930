import { StateError } from '../base/errors';
import { anything, object, positiveInteger, text, type Read, type Reader } from '../base/json';
import { Store, type Observable } from '../base/store';
import { answerOfService } from '../books/book-content-service';
import { ApiRequestError } from '../foundation/api';
import { isRefusedForGood } from '../foundation/api-errors';
import type { Core } from '../foundation/core';
import { Outbox, storedList } from '../foundation/outbox';
import type { AnswerValue } from './attempt';
import { ExerciseDrafts } from './exercise-drafts';

const submittedAnswer = object({
  bookKey: text,
  revisionId: positiveInteger,
  /** The language in which the exercise was read. */
  contentLocale: text,
  exerciseId: text,
  /** The service counts an answer once for each key. */
  key: text,
  answer: anything as Reader<AnswerValue>,
});

/** An answer that a child has given, and that the service may not have yet. */
export type SubmittedAnswer = Read<typeof submittedAnswer>;

/** The address of a book's exercises at the service. */
export const practiceIn = (bookKey: string) => `/api/v2/learning/books/${encodeURIComponent(bookKey)}`;

/** The path belongs below `practiceIn` of the book. */
export function attemptRequest({ exerciseId, revisionId, key, answer }: SubmittedAnswer) {
  const body = { revisionId, idempotencyKey: key, answer };
  return { path: `exercises/${encodeURIComponent(exerciseId)}/attempts`, body };
}

/**
 * Brings every answer to the service, also when the connection was lost, the book was closed or the app was left
 * before it arrived.
 */
export class SubmittedAnswers {
  readonly drafts: ExerciseDrafts;
  readonly #core: Core;
  readonly #outbox: Outbox<SubmittedAnswer>;
  readonly #delivered = new Store<SubmittedAnswer | null>(null);
  /** The answers that their exercises are sending themselves, by their keys. */
  readonly #onTheirWay = new Map<string, Promise<unknown>>();

  constructor(core: Core) {
    this.drafts = new ExerciseDrafts(core);
    this.#core = core;
    this.#outbox = new Outbox(core, {
      work: 'answers',
      shelf: storedList(core.records, 'fennostrada_submitted_answers_v1', submittedAnswer),
      send: (batch) => this.#send(batch),
      report: (error, during) => core.report(error, `submitted answers ${during}`),
    });
  }

  /** The last answer that arrived without its exercise: the verdict can be asked for under the same key. */
  get delivered(): Observable<SubmittedAnswer | null> {
    return this.#delivered;
  }

  find(bookKey: string, revisionId: number, exerciseId: string): SubmittedAnswer | null {
    const isSought = (answer: SubmittedAnswer) => isOfExercise(answer, bookKey, exerciseId) && answer.revisionId === revisionId;
    return this.#outbox.waiting.get().find(isSought) ?? null;
  }

  /** `send` is the exercise's own request. When that is lost on the way, the answer goes out again without it. */
  async submit<Verdict>(answer: SubmittedAnswer, send: () => Promise<Verdict>): Promise<Verdict> {
    const { bookKey, exerciseId, key } = answer;
    this.#outbox.change((waiting) => [...waiting.filter((other) => !isOfExercise(other, bookKey, exerciseId)), answer]);
    const sending = send();
    this.#onTheirWay.set(key, sending);
    try {
      const verdict = await sending;
      this.#remove(key);
      return verdict;
    } catch (error) {
      if (!mayStillArrive(error)) this.#remove(key);
      throw error;
    } finally {
      this.#onTheirWay.delete(key);
    }
  }

  /** The child has changed the answer: this one doesn't count any more. */
  withdraw(bookKey: string, exerciseId: string): void {
    const others = this.#outbox.waiting.get().filter((answer) => !isOfExercise(answer, bookKey, exerciseId));
    if (others.length < this.#outbox.waiting.get().length) this.#outbox.change(() => others);
  }

  /** Sends what waits. Never fails. */
  flush(): Promise<void> {
    return this.#outbox.flush();
  }

  /** For a sign-out: fails when something could not be sent. */
  sendAll(): Promise<void> {
    return this.#outbox.sendAll();
  }

  async #send(batch: readonly SubmittedAnswer[]): Promise<readonly never[]> {
    const { api, flags } = this.#core;
    if (!flags().practice) throw new StateError('Practice is closed');
    let failure: unknown;
    for (const answer of batch) {
      await this.#onTheirWay.get(answer.key)?.catch(() => undefined);
      if (!this.#isWaiting(answer)) continue;
      const { path, body } = attemptRequest(answer);
      try {
        const options = { query: { contentLocale: answer.contentLocale } };
        await api.post(`${practiceIn(answer.bookKey)}/${path}`, body, answerOfService, options);
        // Unless the child has begun anew meanwhile, nothing is unfinished any more.
        if (this.#isWaiting(answer)) this.drafts.keep(answer.bookKey, answer.revisionId, answer.exerciseId, null);
        // Announced while the answer still waits here, so that the exercise's request for the verdict doesn't queue it again.
        this.#delivered.set(answer);
      } catch (error) {
        if (!(error instanceof ApiRequestError) || error.kind !== 'badResponse') throw error;
        if (mayStillArrive(error)) {
          // One book that fails must not hold up the answers of all others.
          failure = error;
          continue;
        }
      }
      this.#remove(answer.key);
    }
    if (failure !== undefined) throw failure;
    return [];
  }

  #isWaiting({ key }: SubmittedAnswer): boolean {
    return this.#outbox.waiting.get().some((answer) => answer.key === key);
  }

  #remove(key: string): void {
    this.#outbox.change((waiting) => waiting.filter((answer) => answer.key !== key));
  }
}

const isOfExercise = (answer: SubmittedAnswer, bookKey: string, exerciseId: string) =>
  answer.bookKey === bookKey && answer.exerciseId === exerciseId;

/** Whether the service hasn't judged the answer and may do so the next time. */
function mayStillArrive(error: unknown): boolean {
  return error instanceof ApiRequestError && !isRefusedForGood(error);
}
