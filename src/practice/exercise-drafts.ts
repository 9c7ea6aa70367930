import { anyObject, ifReadable, isJsonObject, object, readRecord, type JsonObject } from '../base/json';
import type { Core } from '../foundation/core';
import { decodeExerciseAnswer, type AnswerValue } from './attempt';

const recordKey = 'fennostrada_exercise_drafts_v1';

const keptDraft = ifReadable(object({ answer: decodeExerciseAnswer }));

/**
 * What children have begun in exercises and not sent, and answers that the service would not take. A session may end in the
 * middle of a long story, and the book may get a new edition, so it waits for the child.
 */
export class ExerciseDrafts {
  readonly #core: Pick<Core, 'session' | 'records' | 'noteUnsent'>;

  constructor(core: Pick<Core, 'session' | 'records' | 'noteUnsent'>) {
    this.#core = core;
  }

  find(bookKey: string, exerciseId: string): AnswerValue | null {
    return keptDraft(this.#ofBook(bookKey)[exerciseId])?.answer ?? null;
  }

  /** Null keeps nothing. */
  keep(bookKey: string, exerciseId: string, answer: AnswerValue | null): void {
    const { [exerciseId]: before, ...others } = this.#ofBook(bookKey);
    if (answer === null && before === undefined) return;
    this.#write(bookKey, answer === null ? others : { ...others, [exerciseId]: { answer } });
  }

  #ofBook(bookKey: string): JsonObject {
    const ofBook = this.#all[bookKey];
    return isJsonObject(ofBook) && isJsonObject(ofBook.drafts) ? ofBook.drafts : {};
  }

  get #all(): JsonObject {
    return readRecord(this.#core.records.get(recordKey), anyObject) ?? {};
  }

  #write(bookKey: string, drafts: JsonObject): void {
    const { session, records, noteUnsent } = this.#core;
    // A page may close after its user has left. By then the records belong to another user.
    if (session.aborted) return;
    const { [bookKey]: _, ...otherBooks } = this.#all;
    const kept = Object.keys(drafts).length === 0 ? otherBooks : { ...otherBooks, [bookKey]: { drafts } };
    void records.set(recordKey, JSON.stringify(kept));
    noteUnsent(recordKey, Object.keys(kept).length === 0 ? null : 'drafts');
  }
}
