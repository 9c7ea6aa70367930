import { errorKind } from '../base/errors';
import { readRecord, type Reader } from '../base/json';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import type { SealedFiles } from './sealed-files';

interface KeptRecordParts<T> {
  readonly key: string;
  readonly read: Reader<T>;
  /** Whether support should have it already: when the session ends, it waits for the same user then. */
  readonly unsent: boolean;
  /** What is to be kept now. */
  readonly current: () => T;
  /** Gets what an earlier start has left. */
  readonly restore: (left: T) => void | Promise<void>;
}

/**
 * Keeps on the device, sealed, what the guardian has written or chosen, until it is gone from `current`. What the device can't
 * read at the moment stays there, and is read later.
 */
export class KeptRecord<T extends { readonly length: number }> {
  readonly #core: Core;
  readonly #sealed: SealedFiles;
  readonly #parts: KeptRecordParts<T>;
  #restoring: Promise<void> | undefined;
  /** What the record says. */
  #saved = '';

  constructor(core: Core, sealed: SealedFiles, parts: KeptRecordParts<T>) {
    this.#core = core;
    this.#sealed = sealed;
    this.#parts = parts;
  }

  /** Brings back what an earlier start has left, once. Fails when it can't be read now; the next call tries again. */
  restore(): Promise<void> {
    this.#restoring ??= this.#restore().catch((error: unknown) => {
      this.#restoring = undefined;
      throw error;
    });
    return this.#restoring;
  }

  /** Never fails: without the device's help it lasts until the app is closed. */
  save(): void {
    this.#sealed.saving
      .run(() => this.#save())
      .catch((error: unknown) => logWarn('SupportChat', `not_kept key=${this.#parts.key} type=${errorKind(error)}`));
  }

  async #restore(): Promise<void> {
    const { key, read, restore } = this.#parts;
    const record = this.#core.records.get(key);
    if (record === undefined) return;
    const text = await this.#sealed.openText(String(record));
    this.#saved = text ?? 'unreadable';
    const left = readRecord(text, read);
    if (left === null) logWarn('SupportChat', `unreadable key=${key}`);
    else await restore(left);
    // Left there, what can't be opened would be named at every sign-out.
    this.save();
  }

  async #save(): Promise<void> {
    // Written before, it would take the place of what hasn't been read yet.
    await this.restore();
    const { records, noteUnsent, session } = this.#core;
    const { key, unsent, current } = this.#parts;
    const now = current();
    const written = now.length === 0 ? '' : JSON.stringify(now);
    if (written === this.#saved || session.aborted) return;
    if (written === '') await records.remove(key);
    else await records.set(key, await this.#sealed.sealText(written));
    this.#saved = written;
    if (unsent) noteUnsent(key, written === '' ? null : 'messages');
  }
}
