import { withTimeout } from '../base/timing';
import { SocialLoginError } from './social-login-error';

/** Sign in with Apple, on devices that have it. */
export interface AppleSdk {
  /** Rejects with an `AppleCancelledError` when the user closes the question. */
  readonly authorize: () => Promise<AppleCredential>;
}

export interface AppleCredential {
  readonly authorizationCode: string;
  readonly identityToken: string;
}

export class AppleCancelledError extends Error {
  override readonly name = 'AppleCancelledError';
}

const answerLimit = 60_000;

export async function requestAppleCredential(sdk: AppleSdk | null): Promise<AppleCredential> {
  if (!sdk) throw new SocialLoginError('unsupported', 'Apple authorization is unavailable on this device.');
  const credential = await withTimeout(sdk.authorize(), answerLimit).catch((error: unknown) => {
    throw describeFailure(error);
  });
  if (credential.authorizationCode.trim() && credential.identityToken.trim()) return credential;
  throw new SocialLoginError('authorizationFailed', 'Apple authorization returned an incomplete credential.');
}

function describeFailure(error: unknown): SocialLoginError {
  if (error instanceof AppleCancelledError) return new SocialLoginError('cancelled', 'Apple authorization was cancelled.', error);
  const late = error instanceof DOMException && error.name === 'TimeoutError';
  return late
    ? new SocialLoginError('timeout', 'Apple authorization timed out.', error)
    : new SocialLoginError('authorizationFailed', 'Apple authorization failed.', error);
}
