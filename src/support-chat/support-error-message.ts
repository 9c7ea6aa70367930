import { StateError } from '../base/errors';
import { isJsonObject } from '../base/json';
import { ApiRequestError, type ApiFailure } from '../foundation/api';
import { isGatewayPage } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';

const { currentText } = textsOf('support-chat');
type SupportTexts = ReturnType<typeof currentText>['supportChat'];

const failures: Partial<Record<ApiFailure, 'timedOut' | 'cannotConnect' | 'requestCanceled'>> = {
  connectionTimeout: 'timedOut',
  sendTimeout: 'timedOut',
  receiveTimeout: 'timedOut',
  connectionError: 'cannotConnect',
  cancel: 'requestCanceled',
};

/** What went wrong with support, in a sentence for the user. */
export function supportErrorMessage(error: unknown): string {
  const text = currentText().supportChat;
  if (error instanceof StateError) return error.message;
  if (!(error instanceof ApiRequestError)) return text.networkFailed;
  if (error.kind !== 'badResponse') return text[failures[error.kind] ?? 'networkFailed'];
  const status = error.status ?? 0;
  return supportServerMessage(error.body, text) ?? text[textOfStatus(status)];
}

/** Whether it was only ended, by its user or with their session: such an end needs no words. */
export function isCanceled(error: unknown): boolean {
  return error instanceof ApiRequestError && error.kind === 'cancel';
}

/** Whether the service may not even have heard of it. */
export function isUnanswered(error: unknown): boolean {
  return error instanceof ApiRequestError && error.kind !== 'badResponse' && !isCanceled(error);
}

function textOfStatus(status: number) {
  if (status === 401) return 'sessionExpired';
  if (status === 413) return 'attachmentTooLarge';
  return status < 500 ? 'requestFailed' : 'serverBusy';
}

function supportServerMessage(body: unknown, text: SupportTexts): string | null {
  const told = isJsonObject(body) && body['message'] ? body['message'] : body;
  const message = typeof told === 'string' && !isGatewayPage(told) ? told.trim() : '';
  return message.includes('Maximum upload size exceeded') ? text.attachmentOverLimit : message || null;
}
