import { base64, bytesFromBase64, randomBytes } from '../base/bytes';
import { FormatError } from '../base/errors';
import type { Core } from '../foundation/core';
import { importSealingKey, seal, unseal } from '../foundation/sealing';

const keyName = 'support_chat_attachment_key_v1';
const keyLength = 32;
const version = 1;

/** A key that the device could not store. It serves until the app is closed, also when the user signs out and in again. */
let unstoredKey: Uint8Array<ArrayBuffer> | undefined;

/** Files of the chat on this device. Only this installation can read them. */
export class SealedFiles {
  readonly #core: Pick<Core, 'platform' | 'session'>;
  #key: Promise<CryptoKey> | undefined;

  constructor(core: Pick<Core, 'platform' | 'session'>) {
    this.#core = core;
  }

  /** Null when there is none. One that can't be read is deleted. */
  async read(name: string): Promise<ArrayBuffer | null> {
    const { userFiles } = this.#core.platform;
    try {
      const file = await userFiles.read(name);
      return file && (await this.#open(new Uint8Array(file)));
    } catch {
      await userFiles.delete([name]).catch(() => undefined);
      return null;
    }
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

  /** Fails for a text that another installation has sealed. */
  async openText(sealed: string): Promise<string> {
    return new TextDecoder().decode(await this.#open(bytesFromBase64(sealed)));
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

  async #open(file: Uint8Array<ArrayBuffer>): Promise<ArrayBuffer> {
    if (file[0] !== version) throw new FormatError('Unsupported encrypted cache payload');
    return unseal(await this.#obtainKey(), file.subarray(1));
  }

  #obtainKey(): Promise<CryptoKey> {
    return (this.#key ??= this.#readOrMakeKey().then(importSealingKey));
  }

  async #readOrMakeKey(): Promise<Uint8Array<ArrayBuffer>> {
    const { secureStore } = this.#core.platform;
    try {
      const kept = bytesFromBase64((await secureStore.read(keyName)) ?? '');
      if (kept.length === keyLength) return kept;
    } catch {
      // A key that can't be read counts as missing.
    }
    const made = unstoredKey ?? randomBytes(keyLength);
    const isStored = secureStore.write(keyName, base64(made)).then(
      () => true,
      () => false,
    );
    unstoredKey = (await isStored) ? undefined : made;
    return made;
  }
}
