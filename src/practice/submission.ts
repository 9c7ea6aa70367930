import { FormatError } from '../base/errors';
import { object, text } from '../base/json';
import { Store, type Observable } from '../base/store';
import { StaleContentException } from '../books/content-locale-preference';
import { ApiError } from '../foundation/api';
import type { Texts } from '../l10n/texts';
import { answerValue, type AnswerValue, type AttemptResult } from './attempt';
import { newAnswerKey, PracticeUnavailableError, type BookExercises } from './book-exercises';

/** Why there is no verdict. */
export type PracticeNotice = keyof Texts<'practice'>['practice']['notices'] | 'readOnly';

/** What an exercise says where the usual reasons don't fit. */
export interface NoticesOf {
  readonly versionChanged: PracticeNotice;
  readonly invalidResult: PracticeNotice;
  readonly failed: PracticeNotice;
}

const usual: NoticesOf = {
  versionChanged: 'practiceVersionChanged',
  invalidResult: 'practiceInvalidResult',
  failed: 'practiceNetworkFailed',
};

export interface SubmissionState {
  readonly submitting: boolean;
  /** The verdict on the answer that stands there; null as soon as that is changed. */
  readonly result: AttemptResult | null;
  readonly notice: PracticeNotice | null;
}

const nothing: SubmissionState = { submitting: false, result: null, notice: null };

const unsentAnswer = object({ key: text, answer: answerValue });

/**
 * The way of one exercise from an answer to its verdict, the same for all ways of answering:
 *
 *     const [submission] = useState(() => new Submission(exercises, id));
 *     const [chosen, choose] = useState(submission.firstAnswer);
 *
 * An answer that could not be sent stays on the device under its key: sent again, it counts once.
 */
export class Submission {
  /** What stood there when the exercise was last seen. */
  readonly firstAnswer: AnswerValue | null;
  readonly #exercises: BookExercises;
  readonly #exerciseId: string;
  readonly #notices: NoticesOf;
  readonly #state: Store<SubmissionState>;
  #key: string | null = null;

  constructor(exercises: BookExercises, exerciseId: string, notices = usual) {
    this.#exercises = exercises;
    this.#exerciseId = exerciseId;
    this.#notices = notices;
    const unsent = this.#unsent();
    const last = exercises.lastAnswer(exerciseId);
    this.#key = unsent?.key ?? null;
    this.firstAnswer = unsent?.answer ?? last?.answer ?? null;
    this.#state = new Store(unsent ? { ...nothing, notice: notices.failed } : { ...nothing, result: last?.result ?? null });
  }

  get state(): Observable<SubmissionState> {
    return this.#state;
  }

  /** For every change of the answer. False while an answer is on its way: the change must not happen then. */
  edit(): boolean {
    if (this.#state.get().submitting) return false;
    this.#key = null;
    this.#exercises.keepDraft(this.#exerciseId, null);
    this.#state.set(nothing);
    return true;
  }

  /** `check` finds verdicts that don't fit the exercise. */
  async submit(answer: AnswerValue, check: (result: AttemptResult) => boolean = () => true): Promise<void> {
    if (this.#state.get().submitting) return;
    const key = (this.#key ??= newAnswerKey());
    this.#state.update((state) => ({ ...state, submitting: true, notice: null }));
    // Before it is sent: the window may close while it is on its way.
    this.#exercises.keepDraft(this.#exerciseId, { key, answer });
    try {
      const result = await this.#exercises.submit(this.#exerciseId, answer, key);
      if (!check(result)) throw new FormatError('判题结果与当前练习不匹配');
      this.#exercises.keepDraft(this.#exerciseId, null);
      this.#state.set({ ...nothing, result });
    } catch (error) {
      const notice = this.#noticeFor(error);
      // Only an answer that may still arrive is worth keeping.
      if (notice !== this.#notices.failed) this.#exercises.keepDraft(this.#exerciseId, null);
      this.#state.update(({ result }) => ({ submitting: false, result, notice }));
    }
  }

  #unsent() {
    const draft = this.#exercises.draft(this.#exerciseId);
    return draft === undefined ? null : unsentAnswer(draft);
  }

  #noticeFor(error: unknown): PracticeNotice {
    if (error instanceof PracticeUnavailableError) return 'readOnly';
    if (error instanceof StaleContentException) return this.#notices.versionChanged;
    if (error instanceof FormatError) return this.#notices.invalidResult;
    if (!(error instanceof ApiError)) return 'practiceSubmitFailed';
    return error.status === 409 ? this.#notices.versionChanged : this.#notices.failed;
  }
}
