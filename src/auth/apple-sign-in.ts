import { withTimeout } from '../base/timing';
import { AppleCancelledError, type AppleCredential, type AppleSdk } from '../platform/sign-in-providers';
import { SocialLoginError } from './social-login-error';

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
