import { base64, bytesFromBase64 } from '../../base/bytes';
import { StateError } from '../../base/errors';
import { importSealingKey, seal, unseal } from '../sealing';

const prefix = 'fennostrada-install:v1:';

export function isSealed(value: string): boolean {
  return value.startsWith(prefix);
}

/**
 * Seals texts for this installation. Each is bound to the name under which it is stored, so that a sealed
 * text opens neither on another installation nor under another name.
 */
export class InstallationCipher {
  readonly #installationId: string;
  readonly #key: CryptoKey;

  private constructor(installationId: string, key: CryptoKey) {
    this.#installationId = installationId;
    this.#key = key;
  }

  static async create(installationId: string, key: Uint8Array<ArrayBuffer>): Promise<InstallationCipher> {
    return new InstallationCipher(installationId, await importSealingKey(key));
  }

  async sealCredential(name: string, plain: string): Promise<string> {
    return prefix + base64(await seal(this.#key, new TextEncoder().encode(plain), this.#boundTo(name)));
  }

  async openCredential(name: string, value: string): Promise<string> {
    if (!isSealed(value)) throw new StateError('Unbound security record');
    const plain = await unseal(this.#key, bytesFromBase64(value.slice(prefix.length)), this.#boundTo(name));
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(plain);
  }

  #boundTo(name: string): string {
    return `${this.#installationId}:${name}`;
  }
}
