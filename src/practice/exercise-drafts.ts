import { anyObject, isJsonObject, readRecord, type JsonObject } from '../base/json';
import type { Core } from '../foundation/core';

const recordKey = 'fennostrada_exercise_drafts_v1';

/** What children have begun in exercises and not sent. A session may end in the middle of a long story, so it waits for the child. */
export class ExerciseDrafts {
  readonly #core: Pick<Core, 'session' | 'records' | 'noteUnsent'>;

  constructor(core: Pick<Core, 'session' | 'records' | 'noteUnsent'>) {
    this.#core = core;
  }

  find(bookKey: string, revisionId: number, exerciseId: string): unknown {
    return this.#ofBook(bookKey, revisionId)[exerciseId];
  }

  /** Null keeps nothing. */
  keep(bookKey: string, revisionId: number, exerciseId: string, draft: unknown): void {
    const { [exerciseId]: before, ...others } = this.#ofBook(bookKey, revisionId);
    if (draft === null && before === undefined) return;
    this.#write(bookKey, revisionId, draft === null ? others : { ...others, [exerciseId]: draft });
  }

  /** Drafts of another edition no longer fit. They would be named as unsent at every sign-out. */
  forgetOtherEditions(bookKey: string, revisionId: number): void {
    if (bookKey in this.#all) this.#write(bookKey, revisionId, this.#ofBook(bookKey, revisionId));
  }

  #ofBook(bookKey: string, revisionId: number): JsonObject {
    const ofBook = this.#all[bookKey];
    const isSound = isJsonObject(ofBook) && ofBook.revisionId === revisionId;
    return isSound && isJsonObject(ofBook.drafts) ? ofBook.drafts : {};
  }

  get #all(): JsonObject {
    return readRecord(this.#core.records.get(recordKey), anyObject) ?? {};
  }

  #write(bookKey: string, revisionId: number, drafts: JsonObject): void {
    const { session, records, noteUnsent } = this.#core;
    // A page may close after its user has left. By then the records belong to another user.
    if (session.aborted) return;
    const { [bookKey]: _, ...otherBooks } = this.#all;
    const kept = Object.keys(drafts).length === 0 ? otherBooks : { ...otherBooks, [bookKey]: { revisionId, drafts } };
    void records.set(recordKey, JSON.stringify(kept));
    noteUnsent(recordKey, Object.keys(kept).length === 0 ? null : 'drafts');
  }
}
