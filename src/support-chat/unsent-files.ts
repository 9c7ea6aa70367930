import { list, object, optional, text } from '../base/json';
import type { Core } from '../foundation/core';
import { KeptRecord } from './kept-record';
import { parseAttachment, type SupportChatAttachment } from './messages';
import type { SealedFiles } from './sealed-files';

export const unsentFilesKey = 'fennostrada_support_unsent_files_v1';

/** Files whose names begin with the key of an unsent record wait with it. */
const nameOf = (id: string) => `${unsentFilesKey}/${id}`;

const listed = object({ id: text, name: text, type: text, attachment: optional(parseAttachment) });
type Listed = ReturnType<typeof listed>;

interface UnsentFile {
  readonly id: string;
  readonly file: File;
  /** There once the service has the file, but perhaps not its message. */
  readonly attachment: SupportChatAttachment | null;
}

interface WaitingFiles {
  /** Those that the device keeps at the moment. */
  readonly current: () => readonly UnsentFile[];
  /** Gets those that an earlier start has left. */
  readonly restore: (left: readonly UnsentFile[]) => void;
}

/** Keeps the photos and files that support doesn't have yet. When the session ends before that, they wait for the same user. */
export class UnsentFiles extends KeptRecord<readonly Listed[]> {
  readonly #files: SealedFiles;

  constructor(core: Core, files: SealedFiles, { current, restore }: WaitingFiles) {
    super(core, files, {
      key: unsentFilesKey,
      read: list(listed),
      unsent: true,
      current: () => current().map(({ id, file: { name, type }, attachment }) => ({ id, name, type, attachment })),
      restore: async (left) => restore((await Promise.all(left.map((one) => readFile(files, one)))).flat()),
    });
    this.#files = files;
  }

  /** Fails when the device has no room for it. */
  async keep(id: string, file: File): Promise<void> {
    await this.#files.write(nameOf(id), await file.arrayBuffer());
  }

  /** Never fails. What stays by mistake goes with the session. */
  async delete(id: string): Promise<void> {
    await this.#files.delete((name) => name === nameOf(id)).catch(() => undefined);
  }
}

/** None for one that the device has cleared. */
async function readFile(files: SealedFiles, { id, name, type, attachment }: Listed): Promise<readonly UnsentFile[]> {
  const content = await files.read(nameOf(id));
  return content ? [{ id, file: new File([content], name, { type }), attachment }] : [];
}
