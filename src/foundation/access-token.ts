import { bytesFromBase64 } from '../base/bytes';
import { isJsonObject } from '../base/json';

/** How long before its end a token is renewed. */
const renewalWindow = 300_000;

/** When a token ends, in milliseconds since 1970; null for a token that doesn't tell. */
export function readJwtExpiry(token: string): number | null {
  try {
    const [, payload = ''] = token.trim().split('.');
    const claims: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytesFromBase64(payload)));
    const expiry = isJsonObject(claims) ? wholeNumber(claims['exp']) : null;
    if (expiry === null) return null;
    // Some issuers count milliseconds; as seconds such a number would lie beyond the year 2286.
    return expiry > 9_999_999_999 ? expiry : expiry * 1000;
  } catch {
    return null;
  }
}

export function isTokenNearExpiry(token: string): boolean {
  return endsWithin(token, renewalWindow);
}

export function isTokenExpired(token: string): boolean {
  return endsWithin(token, 0);
}

function endsWithin(token: string, milliseconds: number): boolean {
  const expiry = readJwtExpiry(token);
  return expiry !== null && expiry <= Date.now() + milliseconds;
}

function wholeNumber(value: unknown): number | null {
  if (typeof value === 'number') return Math.trunc(value);
  return typeof value === 'string' && /^\s*[+-]?\d+\s*$/.test(value) ? Number(value) : null;
}
