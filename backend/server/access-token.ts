import { createHmac, timingSafeEqual } from 'node:crypto';

interface Claims {
  /** Sets the token apart from others of the same second. */
  readonly jti: string;
  readonly sub: string;
  /** The session that the token belongs to. */
  readonly sid: string;
  /** Seconds since 1970. */
  readonly exp: number;
}

const encode = (part: unknown): string => Buffer.from(JSON.stringify(part)).toString('base64url');
const header = encode({ alg: 'HS256', typ: 'JWT' });
const signatureOf = (signed: string, secret: string): Buffer => createHmac('sha256', secret).update(signed).digest();

/** A JSON Web Token. Signed in place: a trip to another thread would cost each request more than the work itself. */
export function signToken(claims: Claims, secret: string): string {
  const signed = `${header}.${encode(claims)}`;
  return `${signed}.${signatureOf(signed, secret).toString('base64url')}`;
}

/** The claims of a token that is ours and hasn't expired. */
export function readToken(token: string, secret: string): Claims | undefined {
  const end = token.lastIndexOf('.');
  const signature = Buffer.from(token.slice(end + 1), 'base64url');
  const expected = signatureOf(token.slice(0, Math.max(0, end)), secret);
  if (signature.length !== expected.length || !timingSafeEqual(signature, expected)) return undefined;
  const claims = JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString()) as Claims;
  return claims.exp * 1000 > Date.now() ? claims : undefined;
}
