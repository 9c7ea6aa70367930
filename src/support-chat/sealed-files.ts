import { base64, bytesFromBase64, randomBytes } from '../base/bytes';
import { SerialQueue } from '../base/serial-queue';
import type { Core } from '../foundation/core';
import { importSealingKey, seal, unseal } from '../foundation/sealing';

const keyName = 'support_chat_attachment_key_v1';
const keyLength = 32;
const version = 1;

/** A key that the device could not store. It serves until the app is closed, also when the user signs out and in again. */
let unstoredKey: Uint8Array<ArrayBuffer> | undefined;

/** Files of the chat on this device. Only this installation can read them. */
export class SealedFiles {
  /** Records are written one after another: a text that leaves the field to be sent is kept among the unsent ones first. */
  readonly saving = new SerialQueue();
  readonly #core: Pick<Core, 'platform' | 'session'>;
  #key: Promise<CryptoKey> | undefined;

  constructor(core: Pick<Core, 'platform' | 'session'>) {
    this.#core = core;
  }

  /** Null when there is none, or none that can be opened: such a one is deleted. Fails when the device can't read it now. */
  async read(name: string): Promise<ArrayBuffer | null> {
    const { userFiles } = this.#core.platform;
    const file = await userFiles.read(name);
    const content = file && (await this.#open(new Uint8Array(file)));
    if (file && !content) await userFiles.delete([name]);
    return content;
  }

  async write(name: string, content: BufferSource): Promise<void> {
    const { platform, session } = this.#core;
    const file = await this.#seal(content);
    // A file written after the end of the session would stay there for the next user.
    if (!session.aborted) await platform.userFiles.write(name, file.buffer);
  }

  /** For a text that goes into a record. */
  async sealText(text: string): Promise<string> {
    return base64(await this.#seal(new TextEncoder().encode(text)));
  }

  /** Null for a text that another installation has sealed. Fails when the device can't read its key now. */
  async openText(sealed: string): Promise<string | null> {
    const text = await this.#open(bytesOf(sealed));
    return text && new TextDecoder().decode(text);
  }

  /** Deletes every file whose name fits, or those of them that were written before a moment. */
  async delete(isWanted: (name: string) => boolean, writtenBefore?: number): Promise<void> {
    const { userFiles } = this.#core.platform;
    await userFiles.delete((await userFiles.names(writtenBefore)).filter(isWanted));
  }

  async #seal(content: BufferSource): Promise<Uint8Array<ArrayBuffer>> {
    const sealed = await seal(await this.#obtainKey(), content);
    const file = new Uint8Array(1 + sealed.length);
    file[0] = version;
    file.set(sealed, 1);
    return file;
  }

  async #open(file: Uint8Array<ArrayBuffer>): Promise<ArrayBuffer | null> {
    const key = await this.#obtainKey();
    return file[0] === version ? unseal(key, file.subarray(1)).catch(() => null) : null;
  }

  #obtainKey(): Promise<CryptoKey> {
    this.#key ??= this.#readOrMakeKey()
      .then(importSealingKey)
      .catch((error: unknown) => {
        this.#key = undefined;
        throw error;
      });
    return this.#key;
  }

  /** Fails when the key can't be read now: a new one in its place would lock up all that waits on this device. */
  async #readOrMakeKey(): Promise<Uint8Array<ArrayBuffer>> {
    const { secureStore } = this.#core.platform;
    const kept = bytesOf((await secureStore.read(keyName)) ?? '');
    if (kept.length === keyLength) return kept;
    const made = unstoredKey ?? randomBytes(keyLength);
    const isStored = secureStore.write(keyName, base64(made)).then(
      () => true,
      () => false,
    );
    unstoredKey = (await isStored) ? undefined : made;
    return made;
  }
}

/** None for a text that this app can't have written. */
function bytesOf(text: string): Uint8Array<ArrayBuffer> {
  try {
    return bytesFromBase64(text);
  } catch {
    return new Uint8Array();
  }
}
