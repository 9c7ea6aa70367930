/*
 * Encrypts texts with AES-GCM under the key of one installation and decrypts them again. A sealed
 * value is the prefix, then the base64 of the nonce followed by the ciphertext with its tag;
 * opening checks the prefix and splits the bytes at the same nonce length. Both directions
 * authenticate the installation's id and the name, so a value opens only with the pair it was
 * sealed with.
 */
import { base64, bytesFromBase64, randomBytes } from '../base/bytes';
import { StateError } from '../base/errors';

const prefix = 'fennostrada-install:v1:';
const nonceLength = 12;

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
    return new InstallationCipher(
      installationId,
      await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt', 'decrypt']),
    );
  }

  async sealCredential(name: string, plain: string): Promise<string> {
    // A nonce must not repeat under one key in GCM, so each call draws a new one, and equal texts
    // give different sealed values.
    const nonce = randomBytes(nonceLength);
    const sealed = await crypto.subtle.encrypt(this.#algorithm(name, nonce), this.#key, new TextEncoder().encode(plain));
    return prefix + base64(new Uint8Array([...nonce, ...new Uint8Array(sealed)]));
  }

  async openCredential(name: string, value: string): Promise<string> {
    if (!isSealed(value)) throw new StateError('Unbound security record');
    const bytes = bytesFromBase64(value.slice(prefix.length));
    const plain = await crypto.subtle.decrypt(
      this.#algorithm(name, bytes.slice(0, nonceLength)),
      this.#key,
      bytes.slice(nonceLength),
    );
    // Invalid UTF-8 throws instead of turning into replacement characters, and a leading byte
    // order mark stays part of the text.
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(plain);
  }

  #algorithm(name: string, nonce: Uint8Array<ArrayBuffer>): AesGcmParams {
    return {
      name: 'AES-GCM',
      iv: nonce,
      additionalData: new TextEncoder().encode(`${this.#installationId}:${name}`),
    };
  }
}
