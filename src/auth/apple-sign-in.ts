import { isTimeout, withTimeout } from '../base/timing';
import { AppleCancelledError, type AppleCredential, type AppleSdk } from '../platform/sign-in-providers';
import { SocialLoginException } from './social-login-exception';

const answerMs = 60_000;

export async function requestAppleCredential(sdk: AppleSdk | null): Promise<AppleCredential> {
  if (!sdk) throw new SocialLoginException('unsupported', 'Apple authorization is unavailable on this device.');
  const credential = await withTimeout(sdk.authorize(), answerMs).catch((error: unknown) => {
    throw describeFailure(error);
  });
  if (credential.authorizationCode.trim() && credential.identityToken.trim()) return credential;
  throw new SocialLoginException('authorizationFailed', 'Apple authorization returned an incomplete credential.');
}

function describeFailure(error: unknown): SocialLoginException {
  if (error instanceof AppleCancelledError)
    return new SocialLoginException('cancelled', 'Apple authorization was cancelled.', error);
  return isTimeout(error)
    ? new SocialLoginException('timeout', 'Apple authorization timed out.', error)
    : new SocialLoginException('authorizationFailed', 'Apple authorization failed.', error);
}
