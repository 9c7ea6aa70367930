import { describeErrorForUser } from '../foundation/api-errors';
import { textsOf } from '../l10n/use-text';
import type { LoginEntryProvider } from './login-entry-policy';

const { currentText } = textsOf('auth');

type SocialLoginFailureCode =
  | 'unsupported'
  | 'notConfigured'
  | 'clientNotInstalled'
  | 'cancelled'
  | 'timeout'
  | 'concurrentOperation'
  | 'authorizationFailed';

/** Another company's app or account didn't say who signs in. */
export class SocialLoginException extends Error {
  readonly code: SocialLoginFailureCode;

  constructor(code: SocialLoginFailureCode, message: string, cause?: unknown) {
    super(message, { cause });
    this.name = 'SocialLoginException';
    this.code = code;
  }
}

/** The user's words for a failed sign-in; null when they stopped it themselves. */
export function loginFailureMessage(error: unknown, provider: LoginEntryProvider): string | null {
  if (!(error instanceof SocialLoginException)) return describeErrorForUser(error);
  const text = currentText().signIn;
  switch (error.code) {
    case 'cancelled':
      return null;
    case 'unsupported':
      return text.methodNotSupported;
    case 'notConfigured':
      return text.notConfigured;
    case 'clientNotInstalled':
      return provider === 'wechat' ? text.installWeChat : text.installRequiredApp;
    case 'timeout':
      return text.authorizationTimedOut;
    case 'concurrentOperation':
      return text.authorizationInProgress;
    case 'authorizationFailed':
      return text.authorizationFailed;
  }
}
