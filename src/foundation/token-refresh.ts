import { filledText, isJsonObject, object, optional, text } from '../base/json';
import { ApiRequestError } from './api';
import { envelopeCodeOf, payloadOf } from './api-errors';
import { exchange } from './http-exchange';
import type { SessionTokens } from './session-tokens';

/** What comes of a refresh token; `reason` is for the log. */
type TokenRefreshResult =
  | { readonly outcome: 'success'; readonly tokens: SessionTokens }
  | { readonly outcome: 'invalidSession'; readonly reason: string }
  /** Worth another try later. The message is the service's own, if it sent one. */
  | { readonly outcome: 'transientFailure'; readonly reason: string; readonly message?: string };

/** With these the service says that a session is over, whatever the status. */
const authErrorCodes: readonly unknown[] = ['AUTH_ERROR', 'TOKEN_EXPIRED', 'UNAUTHORIZED'];

const parseRefreshedTokens = object({ token: filledText, refreshToken: optional(text) });

/** Trades the refresh token for new tokens, in a request that carries nothing else about the user or the device. */
export async function performTokenRefresh(
  send: typeof fetch,
  baseUrl: string,
  refreshToken: string,
  session: AbortSignal,
): Promise<TokenRefreshResult> {
  try {
    const request = {
      method: 'POST',
      url: `${baseUrl}/api/auth/token/refresh`,
      headers: new Headers(),
      body: { refreshToken },
      signals: [session],
    } as const;
    // All other requests wait for this small answer, so it gets less time.
    const { status, body } = await exchange(send, request, 10_000);
    const { errorCode, code, message } = isJsonObject(body) ? body : {};
    const reason = `http_response http_status=${status}`;
    if (status === 401 || envelopeCodeOf(body) === 401 || authErrorCodes.includes(errorCode || code)) {
      return { outcome: 'invalidSession', reason };
    }
    if (status === 200) return { outcome: 'success', tokens: parseRefreshedTokens(payloadOf(body)) };
    return { outcome: 'transientFailure', reason, ...(typeof message === 'string' && { message }) };
  } catch (error) {
    return { outcome: 'transientFailure', reason: error instanceof ApiRequestError ? error.kind : 'invalid_response' };
  }
}
