export function base64(bytes: Uint8Array): string {
  let binary = '';
  for (const byte of bytes) binary += String.fromCharCode(byte);
  return btoa(binary);
}

/** URL-safe Base64 without padding. */
export function base64Url(bytes: Uint8Array): string {
  return base64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** Reads both alphabets, padded or not; throws for anything else. */
export function bytesFromBase64(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text.replaceAll('-', '+').replaceAll('_', '/'));
  return Uint8Array.from(binary, (character) => character.charCodeAt(0));
}

export function randomBytes(count: number): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(count));
}

/** Random bytes as hexadecimal digits, two for each. */
export function randomHex(count: number): string {
  return Array.from(randomBytes(count), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** An identifier for one act of the user, such as an answer: its kind, its time in microseconds and random digits. */
export function newTimedId(kind: string, randomByteCount: number, now = Date.now()): string {
  return `${kind}:${Math.round(now * 1000)}:${randomHex(randomByteCount)}`;
}

/** An identifier that can't be guessed: 24 random bytes, 32 characters that are safe in an address. */
export function newActivityId(): string {
  return base64Url(randomBytes(24));
}
