import { FormatError } from '../base/errors';
import { anyObject, filledText, object, optional, text, type JsonObject } from '../base/json';
import type { SessionTokens } from '../foundation/session-tokens';
import { textsOf } from '../l10n/use-text';

const { currentText } = textsOf('auth');

/** What the service answers to a sign-in of any kind. */
export interface AuthResult extends SessionTokens {
  readonly userId: string;
  readonly user: JsonObject;
}

const authResult = object({ token: filledText, refreshToken: optional(text), user: anyObject });

export function readAuthResult(answer: unknown): AuthResult {
  let result;
  try {
    result = authResult(answer);
  } catch (error) {
    throw new FormatError(currentText().authCore.unexpectedResponse, { cause: error });
  }
  return { ...result, userId: parseAuthUserId(result.user) };
}

/** The identifier of a user, kept as text because it has more digits than a number holds. */
export function parseAuthUserId({ id }: JsonObject): string {
  const written = typeof id === 'number' || typeof id === 'bigint' ? String(id) : id;
  const digits = typeof written === 'string' && /^\s*0*([1-9]\d*)\s*$/.exec(written)?.[1];
  if (!digits) throw new FormatError('登录响应缺少有效用户标识');
  return digits;
}
