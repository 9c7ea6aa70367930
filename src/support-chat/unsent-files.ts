import { list, object, optional, text } from '../base/json';
import type { Core } from '../foundation/core';
import { parseAttachment, type SupportChatAttachment } from './messages';
import type { SealedFiles } from './sealed-files';
import { UnsentRecord } from './unsent-record';

export const unsentFilesKey = 'fennostrada_support_unsent_files_v1';

/** Files whose names begin with the key of an unsent record wait with it. */
const nameOf = (id: string) => `${unsentFilesKey}/${id}`;

const listed = list(object({ id: text, name: text, type: text, attachment: optional(parseAttachment) }));

interface UnsentFile {
  readonly id: string;
  readonly file: File;
  /** There once the service has the file, but perhaps not its message. */
  readonly attachment: SupportChatAttachment | null;
}

/** Keeps the photos and files that support doesn't have yet. When the session ends before that, they wait for the same user. */
export class UnsentFiles {
  readonly #files: SealedFiles;
  readonly #list: UnsentRecord<ReturnType<typeof listed>>;

  constructor(core: Pick<Core, 'records' | 'noteUnsent'>, files: SealedFiles) {
    this.#files = files;
    this.#list = new UnsentRecord(core, files, unsentFilesKey, listed);
  }

  async read(): Promise<readonly UnsentFile[]> {
    const found = ((await this.#list.read()) ?? []).map(async ({ id, name, type, attachment }) => {
      const content = await this.#files.read(nameOf(id));
      return content ? { id, file: new File([content], name, { type }), attachment } : [];
    });
    return (await Promise.all(found)).flat();
  }

  /** Fails when the device has no room for it. */
  async keep(id: string, file: File): Promise<void> {
    await this.#files.write(nameOf(id), await file.arrayBuffer());
  }

  /** All that are there. `read` gives only these. */
  list(files: readonly UnsentFile[]): void {
    const entries = files.map(({ id, file: { name, type }, attachment }) => ({ id, name, type, attachment }));
    this.#list.write(entries.length > 0 ? entries : null);
  }

  /** Never fails. What stays by mistake goes with the session. */
  async delete(id: string): Promise<void> {
    await this.#files.delete((name) => name === nameOf(id)).catch(() => undefined);
  }
}
