import { errorKind } from '../base/errors';
import { integer, list, object, optional, parseJson, text, type Read } from '../base/json';
import { SerialQueue } from '../base/serial-queue';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import type { SealedFiles } from './sealed-files';

export const unsentTextsKey = 'fennostrada_support_unsent_v1';

const unsentText = object({
  localId: text,
  content: text,
  createdTime: integer,
  /** The newest message when it was first sent: its own comes later. Null when none was loaded by then. */
  after: optional(text),
});
export type UnsentText = Read<typeof unsentText>;

/** Keeps the texts that support doesn't have yet. When the session ends before that, they wait for the same user. */
export class UnsentTexts {
  readonly #core: Pick<Core, 'records' | 'noteUnsent'>;
  readonly #sealed: Pick<SealedFiles, 'sealText' | 'openText'>;
  readonly #writing = new SerialQueue();
  #kept = '[]';

  constructor(core: Pick<Core, 'records' | 'noteUnsent'>, sealed: Pick<SealedFiles, 'sealText' | 'openText'>) {
    this.#core = core;
    this.#sealed = sealed;
  }

  async read(): Promise<readonly UnsentText[]> {
    const record = this.#core.records.get(unsentTextsKey);
    if (record === undefined) return [];
    try {
      this.#kept = await this.#sealed.openText(String(record));
      return list(unsentText)(parseJson(this.#kept));
    } catch (error) {
      // A record that can't be read counts as none.
      logWarn('SupportChat', `unsent_texts_lost type=${errorKind(error)}`);
      return [];
    }
  }

  /** Never fails: without the device's help the texts last until the app is closed. */
  write(texts: readonly UnsentText[]): void {
    const written = JSON.stringify(
      texts.map(({ localId, content, createdTime, after }) => ({ localId, content, createdTime, after })),
    );
    if (written === this.#kept) return;
    this.#kept = written;
    const { records, noteUnsent } = this.#core;
    this.#writing
      .run(async () => {
        if (texts.length > 0) await records.set(unsentTextsKey, await this.#sealed.sealText(written));
        else await records.remove(unsentTextsKey);
        noteUnsent(unsentTextsKey, texts.length > 0 ? 'messages' : null);
      })
      .catch((error: unknown) => logWarn('SupportChat', `unsent_texts_not_kept type=${errorKind(error)}`));
  }
}
