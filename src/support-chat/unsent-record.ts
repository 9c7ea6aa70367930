import { errorKind } from '../base/errors';
import { parseJson, type Reader } from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import type { SealedFiles } from './sealed-files';

/** Keeps, sealed, what support doesn't have yet. When the session ends before that, it waits for the same user. */
export class UnsentRecord<T> {
  readonly #core: Pick<Core, 'records' | 'noteUnsent'>;
  readonly #sealed: Pick<SealedFiles, 'sealText' | 'openText'>;
  readonly #key: string;
  readonly #read: Reader<T>;
  readonly #writing = new SerialQueue();
  #kept: string | null = null;

  constructor(
    core: Pick<Core, 'records' | 'noteUnsent'>,
    sealed: Pick<SealedFiles, 'sealText' | 'openText'>,
    key: string,
    read: Reader<T>,
  ) {
    this.#core = core;
    this.#sealed = sealed;
    this.#key = key;
    this.#read = read;
  }

  /** Null when there is nothing. */
  async read(): Promise<T | null> {
    const record = this.#core.records.get(this.#key);
    if (record === undefined) return null;
    try {
      const kept = await this.#sealed.openText(String(record));
      const unsent = this.#read(parseJson(kept));
      this.#kept ??= kept;
      return unsent;
    } catch (error) {
      logWarn('SupportChat', `unsent_lost type=${errorKind(error)}`);
      // Left there, it would be named at every sign-out.
      if (this.#kept === null) this.#keep(null);
      return null;
    }
  }

  /** Null for nothing. Never fails: without the device's help it lasts until the app is closed. */
  write(unsent: T | null): void {
    const written = unsent === null ? null : JSON.stringify(unsent);
    if (written !== this.#kept) this.#keep(written);
  }

  #keep(written: string | null): void {
    this.#kept = written;
    const { records, noteUnsent } = this.#core;
    this.#writing
      .run(async () => {
        if (written === null) await records.remove(this.#key);
        else await records.set(this.#key, await this.#sealed.sealText(written));
        noteUnsent(this.#key, written === null ? null : 'messages');
      })
      .catch((error: unknown) => logWarn('SupportChat', `unsent_not_kept type=${errorKind(error)}`));
  }
}
