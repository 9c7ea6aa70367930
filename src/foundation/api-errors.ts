import { StorageError } from '../base/errors';
import { isJsonObject, writeJson, type JsonObject } from '../base/json';
import { currentText, type Texts } from '../l10n/texts';
import { ApiRequestError } from './api';

/**
 * The code of the envelope in which the service wraps most answers, `{ code, message, timestamp, data }`;
 * null for any other answer. It counts as the status, because failures come wrapped in a success too.
 */
export function envelopeCodeOf(body: unknown): number | null {
  if (!isEnvelope(body)) return null;
  const { code } = body;
  if (typeof code === 'string' && /^\s*[+-]?\d+\s*$/.test(code)) return Number(code);
  return Number.isSafeInteger(code) ? (code as number) : null;
}

function isEnvelope(body: unknown): body is JsonObject {
  if (!isJsonObject(body) || !('code' in body)) return false;
  return 'errorCode' in body || 'errors' in body || ('message' in body && ('timestamp' in body || 'data' in body));
}

/** What an answer is about, with or without an envelope around it. */
export function payloadOf(body: unknown): unknown {
  return isJsonObject(body) && 'data' in body ? body['data'] : body;
}

const passingRefusals = [401, 403, 408, 425, 429];

/**
 * Whether the service has judged a request and won't take it, however often it is sent. An answer without the
 * service's envelope comes from a gateway in between, such as the 404 page of a deployment, and has judged nothing.
 */
export function isRefusedForGood(error: unknown): boolean {
  if (!(error instanceof ApiRequestError) || error.kind !== 'badResponse') return false;
  if (!isEnvelope(error.body) && serverErrorCodeOf(error) === null) return false;
  const status = error.status ?? 0;
  return status >= 400 && status < 500 && !passingRefusals.includes(status);
}

/** The service's own name for what went wrong, for example `PHONE_NOT_BOUND`. */
export function serverErrorCodeOf(error: unknown): string | null {
  const code = error instanceof ApiRequestError && isJsonObject(error.body) ? error.body['errorCode'] : null;
  return (typeof code === 'string' && code.trim()) || null;
}

type NetworkText = keyof Texts['network'];

/** One text, in the user's language, for anything that can go wrong with a request. */
export function describeErrorForUser(error: unknown): string {
  const { network: text, shell } = currentText();
  if (error === undefined || error === null) return text.somethingWentWrong;
  if (error instanceof StorageError) return shell.nothingKept;
  if (!(error instanceof ApiRequestError)) return text.requestFailed;
  if (error.kind !== 'badResponse') return text[failureTexts[error.kind]];
  return serverMessageOf(error.body) ?? text[statusMessageOf(error.status ?? 0)];
}

const failureTexts = {
  connectionTimeout: 'connectionTimedOut',
  sendTimeout: 'connectionTimedOut',
  receiveTimeout: 'connectionTimedOut',
  connectionError: 'cannotConnect',
  cancel: 'cancelled',
  badCertificate: 'networkFailed',
  unknown: 'networkFailed',
} as const satisfies Record<string, NetworkText>;

const statusTexts = new Map<number, NetworkText>([
  [400, 'invalidRequest'],
  [401, 'notSignedIn'],
  [403, 'noPermission'],
  [404, 'itemNotFound'],
  [409, 'recentChangeConflict'],
  [429, 'tooManyAttempts'],
]);

function statusMessageOf(status: number): NetworkText {
  return status >= 500 ? 'serverBusy' : (statusTexts.get(status) ?? 'requestFailedTryLater');
}

const codeTexts = new Map<string, NetworkText>([
  ['INVALID_PARAM', 'invalidRequest'],
  ['INVALID_ARGUMENT', 'invalidRequest'],
  ['UNAUTHORIZED', 'notSignedIn'],
  ['AUTH_ERROR', 'notSignedIn'],
  ['TOKEN_EXPIRED', 'notSignedIn'],
  ['BUSINESS_ERROR', 'businessError'],
  ['VALIDATION_ERROR', 'validationFailed'],
  ['INVALID_CREDENTIALS', 'wrongCredentials'],
  ['USER_NOT_FOUND', 'userNotFound'],
  ['FORBIDDEN', 'accessDenied'],
  ['ACCESS_DENIED', 'accessDenied'],
  ['PERMISSION_DENIED', 'accessDenied'],
  ['NOT_FOUND', 'resourceNotFound'],
  ['RESOURCE_NOT_FOUND', 'resourceNotFound'],
  ['ALREADY_EXISTS', 'alreadyExists'],
  ['CONFLICT', 'conflictingOperation'],
  ['RESOURCE_CONFLICT', 'resourceConflict'],
  ['TOO_MANY_REQUESTS', 'tooManyRequests'],
  ['INTERNAL_ERROR', 'serverError'],
  ['SECURITY_VIOLATION', 'securityCheckFailed'],
]);

/** An HTML page comes from a gateway in between and is no message for users. */
export const isGatewayPage = (body: string): boolean => body.trimStart().startsWith('<');

/** The service's own message about a failure. Its different parts put it in different places. */
export function serverMessageOf(body: unknown, depth = 0): string | null {
  if (depth >= 3) return null;
  if (typeof body === 'string') {
    return isGatewayPage(body) ? null : nonEmptyTextOf(body);
  }
  if (Array.isArray(body)) {
    for (const part of body) {
      const message = serverMessageOf(part, depth + 1);
      if (message) return message;
    }
    return null;
  }
  if (!isJsonObject(body)) return null;
  return (
    messageOfErrorsField(body['errors']) ??
    nonEmptyTextOf(body['message']) ??
    nonEmptyTextOf(body['error']) ??
    nonEmptyTextOf(body['detail']) ??
    serverMessageOf(body['data'], depth + 1) ??
    errorCodeMessageOf(nonEmptyTextOf(body['errorCode']))
  );
}

function errorCodeMessageOf(code: string | null): string | null {
  return code && currentText().network[codeTexts.get(code) ?? 'operationFailed'];
}

function messageOfErrorsField(errors: unknown): string | null {
  if (!Array.isArray(errors)) return null;
  const first: unknown = errors[0];
  if (!isJsonObject(first)) return serverMessageOf(first);
  const field = nonEmptyTextOf(first['field']);
  const message = nonEmptyTextOf(first['message']);
  return field && message ? `${field}: ${message}` : message;
}

function nonEmptyTextOf(value: unknown): string | null {
  if (value === null || value === undefined) return null;
  return (typeof value === 'object' ? writeJson(value) : String(value as string)).trim() || null;
}
