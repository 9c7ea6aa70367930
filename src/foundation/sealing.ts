import { randomBytes } from '../base/bytes';

const nonceLength = 12;

/** The algorithm for all that this device keeps sealed. What is `bound` to a name opens under that name only. */
function algorithm(nonce: Uint8Array<ArrayBuffer>, bound?: string): AesGcmParams {
  return { name: 'AES-GCM', iv: nonce, ...(bound !== undefined && { additionalData: new TextEncoder().encode(bound) }) };
}

export function importSealingKey(key: Uint8Array<ArrayBuffer>): Promise<CryptoKey> {
  return crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

/** Gives the nonce, and after it what it sealed. */
export async function seal(key: CryptoKey, plain: BufferSource, bound?: string): Promise<Uint8Array<ArrayBuffer>> {
  const nonce = randomBytes(nonceLength);
  const sealed = await crypto.subtle.encrypt(algorithm(nonce, bound), key, plain);
  const whole = new Uint8Array(nonceLength + sealed.byteLength);
  whole.set(nonce);
  whole.set(new Uint8Array(sealed), nonceLength);
  return whole;
}

/** Fails for whatever was sealed by another key, bound to another name, or changed since. */
export function unseal(key: CryptoKey, sealed: Uint8Array<ArrayBuffer>, bound?: string): Promise<ArrayBuffer> {
  return crypto.subtle.decrypt(algorithm(sealed.slice(0, nonceLength), bound), key, sealed.subarray(nonceLength));
}
