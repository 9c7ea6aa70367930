import { newTimedId } from '../base/bytes';
import { errorKind, FormatError, StateError } from '../base/errors';
import { anyObject, list, object, orElse, orFail, textIfAny, type JsonObject } from '../base/json';
import { Loader } from '../base/loader';
import { Store, type Observable } from '../base/store';
import type { BookContentService, LocalizedContentRequest } from '../books/book-content-service';
import { unwrapLocalizedContent, type ContentIdentity } from '../books/content-identity';
import type { Core } from '../foundation/core';
import { canWriteLearningRecords } from '../foundation/feature-flags';
import { logWarn, stackTraceOf } from '../foundation/logger';
import { decodeExerciseAnswer, parseExerciseAttemptResult, type AnswerValue, type ExerciseAttemptResult } from './attempt';
import { parseModuleBadgeProgress, type ModuleBadgeAward, type ModuleBadgeProgress } from './badges';
import type { LearningModuleCode } from './modules';
import { attemptRequest, practiceIn, type SubmittedAnswer, type SubmittedAnswers } from './submitted-answers';

/** The last answer to an exercise, as the service judged it. */
interface ExerciseHistoryEntry {
  readonly answer: AnswerValue;
  readonly result: ExerciseAttemptResult;
}

export interface ExerciseHistory {
  /** By the ids of the exercises. */
  readonly attempts: ReadonlyMap<string, ExerciseHistoryEntry>;
  readonly badges: readonly ModuleBadgeProgress[];
}

/** Nothing may be answered at the moment. */
export class PracticeUnavailableError extends Error {
  constructor() {
    super('Practice is closed');
    this.name = 'PracticeUnavailableError';
  }
}

export interface BookExercisesServices extends Pick<Core, 'flags' | 'session' | 'serviceTime'> {
  readonly content: BookContentService;
  readonly submitted: SubmittedAnswers;
}

/** An answer without a verdict. Under its key the service counts it once; without one it was only begun. */
interface UnsentAnswer {
  readonly key: string | null;
  readonly answer: AnswerValue;
}

/** What a child has answered in one edition of a book, and the way in which every exercise sends its answers. */
export class BookExercises {
  readonly history = new Loader(() => this.#fetchHistory());
  readonly #services: BookExercisesServices;
  readonly #identity: ContentIdentity;
  readonly #award = new Store<ModuleBadgeAward | null>(null);

  constructor(services: BookExercisesServices, bookKey: string) {
    const identity = services.content.preference.editions.find(bookKey);
    if (!identity) throw new StateError('Load the learning revision before its exercises');
    this.#services = services;
    this.#identity = identity;
  }

  /** The badge that was earned last, while the book is open. */
  get award(): Observable<ModuleBadgeAward | null> {
    return this.#award;
  }

  get bookKey(): string {
    return this.#identity.bookKey;
  }

  get revisionId(): number {
    return this.#identity.revisionId;
  }

  get mayAnswer(): boolean {
    const flags = this.#services.flags();
    return flags.practice && canWriteLearningRecords(flags);
  }

  lastAnswer(exerciseId: string): ExerciseHistoryEntry | null {
    return this.history.state.get().content?.attempts.get(exerciseId) ?? null;
  }

  /** Sends an answer and gives the service's verdict. The same `key` never counts twice. */
  async submitExerciseAttempt(exerciseId: string, answer: AnswerValue, key: string): Promise<ExerciseAttemptResult> {
    const { bookKey, revisionId, resolvedContentLocale: contentLocale } = this.#identity;
    const submitted = { bookKey, revisionId, contentLocale, exerciseId, key, answer };
    const { path, body } = attemptRequest(submitted);
    const result = await this.#services.submitted.submit(submitted, async () => {
      if (!this.mayAnswer) throw new PracticeUnavailableError();
      const judged = parseExerciseAttemptResult(await this.request(path, { scope: 'exercise-feedback', body }));
      if (judged.exerciseId !== exerciseId) throw new FormatError('Exercise feedback identity mismatch');
      return judged;
    });
    this.history.change(({ attempts, badges }) => ({ badges, attempts: new Map(attempts).set(exerciseId, { answer, result }) }));
    void this.history.reload();
    if (result.moduleBadge?.newlyAwarded) this.#award.set(result.moduleBadge);
    return result;
  }

  /** Asks for something that belongs to the exercises of this edition of the book. */
  async request(path: string, request: Pick<LocalizedContentRequest, 'scope' | 'body'>): Promise<JsonObject> {
    const identity = this.#identity;
    const { bookKey, revisionId } = identity;
    const { data, contentLocale: locale } = await this.#services.content.requestLocalizedBookContent(
      `${practiceIn(bookKey)}/${path}`,
      {
        ...request,
        bookKey,
        expectedIdentity: identity,
        ...(request.body ? {} : { query: { revisionId } }),
      },
    );
    return unwrapLocalizedContent(data, { bookKey, locale, identity, allowAnswers: true }).content;
  }

  /** Call it while the book is open. Loads the history, and loads it again when an answer arrives that isn't in it. */
  follow(): () => void {
    if (this.history.state.get().content === null) void this.history.load();
    return this.decided.subscribe(() => void this.history.reload());
  }

  /** The last submitted answer on which the service has decided later than its exercise had hoped. */
  get decided(): Observable<SubmittedAnswer | null> {
    return this.#services.submitted.decided;
  }

  /** What was begun, or submitted and not judged yet: it is there again after a reload. */
  unsent(exerciseId: string): UnsentAnswer | null {
    const { bookKey, revisionId } = this.#identity;
    const { submitted } = this.#services;
    const begun = submitted.drafts.find(bookKey, exerciseId);
    const unsent = submitted.find(bookKey, revisionId, exerciseId) ?? (begun === null ? null : { key: null, answer: begun });
    if (JSON.stringify(unsent?.answer) !== JSON.stringify(this.lastAnswer(exerciseId)?.answer)) return unsent;
    // The service has it, although its verdict got lost on the way.
    submitted.drafts.keep(bookKey, exerciseId, null);
    return null;
  }

  /** The child has changed its answer: one that waits doesn't count any more, and of the new one this much is kept. */
  keepDraft(exerciseId: string, begun: AnswerValue | null): void {
    const { submitted } = this.#services;
    submitted.withdraw(this.bookKey, exerciseId);
    submitted.drafts.keep(this.bookKey, exerciseId, begun);
  }

  /** Names one answer, so that sending it again counts once. It also tells when the answer was given. */
  newAttemptIdempotencyKey(): string {
    return newTimedId('attempt', 8, this.#services.serviceTime());
  }

  async #fetchHistory(): Promise<ExerciseHistory> {
    try {
      return await this.#askForHistory();
    } catch (error) {
      // A request that a sign-out cuts off is no fault.
      if (!this.#services.session.aborted) {
        const isKnown = this.history.state.get().content !== null;
        const [tag, event] = isKnown ? ['ModuleBadge', 'refresh_failed'] : ['ExerciseHistory', 'load_failed'];
        logWarn(tag, `${event} book=${this.bookKey} type=${errorKind(error)}`, error, stackTraceOf(error));
      }
      throw error;
    }
  }

  async #askForHistory(): Promise<ExerciseHistory> {
    const answer = await this.request('exercise-attempts', { scope: 'exercise-history' });
    const { attempts, moduleBadges } = parseExerciseHistory(answer);
    const byId = new Map(attempts.map((attempt) => [attempt.result.exerciseId, attempt]));
    if (byId.size !== attempts.length) throw new FormatError('历史练习响应包含重复题目');
    if (new Set(moduleBadges.map(({ module }) => module)).size !== moduleBadges.length) {
      throw new FormatError('模块勋章进度包含重复模块');
    }
    return { attempts: byId, badges: moduleBadges };
  }
}

const parseExerciseHistoryEntry = orFail((value, path): ExerciseHistoryEntry => {
  const answer = decodeExerciseAnswer(anyObject(value, path).answer);
  const result = parseExerciseAttemptResult(value, path);
  if (answer === null || result.attemptId <= 0 || !textIfAny(result.exerciseId) || !result.submittedAt) {
    throw new FormatError(`${path}: expected a judged answer`);
  }
  return { answer, result };
}, '历史练习作答格式不合法');

const parseExerciseHistory = object({
  attempts: list(parseExerciseHistoryEntry),
  moduleBadges: orElse(list(parseModuleBadgeProgress), []),
});

export function badgeOf(history: ExerciseHistory | null, module: LearningModuleCode): ModuleBadgeProgress | null {
  return history?.badges.find((badge) => badge.module === module) ?? null;
}
