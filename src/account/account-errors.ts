import { loginFailureMessage, SocialLoginException } from '../auth/social-login-exception';
import { isJsonObject } from '../base/json';
import { ApiRequestError } from '../foundation/api';
import { describeErrorForUser } from '../foundation/api-errors';
import type { AccountTexts } from '../l10n/catalogues/en/account';
import type { AuthTexts } from '../l10n/catalogues/en/auth';
import { textsOf } from '../l10n/use-text';

const { currentText } = textsOf('account', 'auth');

/** What can't be done with an account on this device, for reasons that the app knows by itself. */
export class FennostradaAccountOperationError extends Error {
  readonly code: keyof AccountTexts['me']['accountErrors'];

  constructor(code: FennostradaAccountOperationError['code']) {
    super(code);
    this.name = 'FennostradaAccountOperationError';
    this.code = code;
  }
}

type SecurityText = {
  [Name in keyof AccountTexts['accountSecurity']]: AccountTexts['accountSecurity'][Name] extends string ? Name : never;
}[keyof AccountTexts['accountSecurity']];

/** The service's names for what went wrong, and the words for them. */
const codeTexts = new Map<string, SecurityText>([
  ['IDENTITY_LAST_UNBIND_FORBIDDEN', 'keepOneMethod'],
  ['IDENTITY_PRIMARY_UNBIND_FORBIDDEN', 'primaryCannotBeUnlinked'],
  ['IDENTITY_REAUTH_REQUIRED', 'signInAgainFirst'],
  ['IDENTITY_REAUTH_FAILED', 'verificationNotLinked'],
  ['IDENTITY_NOT_FOUND', 'methodNotFound'],
  ['IDENTITY_NOT_ACTIVE', 'methodGone'],
  ['IDENTITY_UNBIND_UNSUPPORTED', 'cannotUnlinkYet'],
  ['IDENTITY_OCCUPIED_ACTIVE', 'methodLinkedElsewhere'],
  ['PHONE_NOT_BOUND', 'noPhoneNumber'],
  ['PHONE_NOT_VERIFIED', 'verifyPhoneFirst'],
  ['SMS_LOGIN_DISABLED', 'smsOffForNumber'],
  ['PHONE_CHANGE_CURRENT_PHONE_REQUIRED', 'noNumberToChange'],
  ['PHONE_CHANGE_REAUTH_REQUIRED', 'verifyCurrentNumberFirst'],
  ['PHONE_CHANGE_REAUTH_FAILED', 'currentNumberCodeWrong'],
  ['PHONE_CHANGE_SAME_PHONE', 'numberUnchanged'],
  ['PHONE_CHANGE_TARGET_OCCUPIED', 'numberTaken'],
  ['PHONE_CHANGE_TARGET_EXPIRED', 'newNumberCodeExpired'],
  ['PHONE_CHANGE_REQUEST_NOT_FOUND', 'changeNotFound'],
  ['PHONE_CHANGE_REQUEST_MISMATCH', 'changeOutOfDate'],
  ['PHONE_CHANGE_PENDING_EXPIRED', 'pendingExpired'],
  ['PHONE_CHANGE_CODE_INVALID', 'codeWrong'],
  ['PHONE_CHANGE_CODE_PURPOSE_INVALID', 'codeNotForThis'],
  ['PHONE_CHANGE_UNSUPPORTED', 'changeNotSupported'],
  ['ACCOUNT_DELETION_REAUTH_REQUIRED', 'verifyBeforeDeleting'],
  ['ACCOUNT_DELETION_REAUTH_FAILED', 'verifyByOldestMethod'],
  ['ACCOUNT_STATUS_INVALID', 'statusForbids'],
  ['ACCOUNT_DELETION_TASK_FAILED', 'deletionRetried'],
]);

/** Those that have to do with an Apple account speak in its own words. */
const appleTexts = new Map<string, keyof AuthTexts['oauth']>([
  ['APPLE_CREDENTIAL_REQUIRED', 'signInWithAppleAgain'],
  ['APPLE_IDENTITY_MISMATCH', 'otherAppleId'],
  ['APPLE_REVOKE_FAILED', 'revokeAppleFailed'],
]);

/** The service's name for what went wrong, looked for where its different parts put it. */
export function accountErrorCode(error: unknown): string | null {
  let part: unknown = error instanceof ApiRequestError ? error.body : null;
  for (let depth = 0; depth < 3 && isJsonObject(part); depth += 1) {
    const { errorCode, code, data } = part;
    for (const name of [errorCode, code]) {
      const written = typeof name === 'string' || typeof name === 'number' ? String(name).trim() : '';
      if (written && written !== '200') return written;
    }
    part = data;
  }
  return null;
}

/** One sentence for whatever can go wrong on the pages of the account. */
export function accountErrorText(error: unknown): string {
  const text = currentText();
  if (error instanceof FennostradaAccountOperationError) return text.me.accountErrors[error.code];
  if (error instanceof SocialLoginException) return loginFailureMessage(error, 'wechat') ?? text.signIn.cancelled;
  const code = accountErrorCode(error) ?? '';
  const own = codeTexts.get(code);
  if (own) return text.accountSecurity[own];
  const apple = appleTexts.get(code);
  return apple ? text.oauth[apple] : describeErrorForUser(error);
}

/** Whether the user cancelled. That needs no message. */
export const isCancellation = (error: unknown): boolean => error instanceof SocialLoginException && error.code === 'cancelled';
