/*
 * Asks the host, over one channel, to sign in with a Huawei account and turns its answer into a
 * credential, or throws a SocialLoginException. Availability comes first, so a device without the
 * service ends with notConfigured before any sign-in starts. Each request then sends a fresh state
 * and nonce, and the answer counts when it has an authorization code and carries both values back.
 * Failures of either host call go through describeFailure, which sorts them into timeout,
 * cancelled or authorizationFailed.
 */
import { base64Url, randomBytes } from '../base/bytes';
import { isJsonObject, textIfAny, type JsonObject } from '../base/json';
import { isTimeout, withTimeout } from '../base/timing';
import { HostError, MissingHostError, type HostChannels } from '../platform/host-channels';
import { SocialLoginException } from './social-login-exception';

const channel = 'com.quenmarsh.huawei_account_ohos/methods';
const answerMs = 60_000;

/** What the service needs to verify a Huawei account. */
export interface HuaweiCredential {
  readonly authorizationCode: string;
  readonly idToken: string | null;
  readonly openId: string | null;
  readonly unionId: string | null;
  readonly state: string;
  readonly nonce: string;
}

/** Whether this device has an account service that can be asked. */
export async function isHuaweiAccountAvailable(host: HostChannels): Promise<boolean> {
  try {
    const answer = await host.invoke(channel, 'isAvailable');
    // The host may answer with text, a number or a boolean. ' TRUE ' and '1' mean yes, while
    // 'yes', null or an object mean no.
    if (typeof answer === 'string') return ['true', '1'].includes(answer.trim().toLowerCase());
    return answer === true || (typeof answer === 'number' && answer !== 0);
  } catch (error) {
    // A host without this channel is a plain no. Other errors reach the caller as they are;
    // requestHuaweiCredential converts them.
    if (error instanceof MissingHostError) return false;
    throw error;
  }
}

export async function requestHuaweiCredential(host: HostChannels): Promise<HuaweiCredential> {
  const available = await isHuaweiAccountAvailable(host).catch((error: unknown) => {
    throw describeFailure(error);
  });
  if (!available) {
    throw new SocialLoginException('notConfigured', 'Huawei authorization is unavailable.');
  }
  const state = `huawei_login_${base64Url(randomBytes(16))}`;
  const nonce = base64Url(randomBytes(32));
  const question = { forceLogin: true, state, nonce, idTokenSignAlgorithm: 'RS256' };
  // The limit covers the sign-in alone, not the availability check before it.
  const answer = await withTimeout(host.invoke(channel, 'signIn', question), answerMs).catch((error: unknown) => {
    throw describeFailure(error);
  });
  // An answer that is no object becomes an empty account, so it fails below as an incomplete
  // credential.
  const account = isJsonObject(answer) ? answer : {};
  const authorizationCode = textOf(account, 'authorizationCode', 'authCode');
  if (!authorizationCode) throw failed('Huawei authorization returned an incomplete credential.');
  // A missing value fails here too, since undefined never equals the text that was sent.
  if (account['state'] !== state || account['nonce'] !== nonce) throw failed('Huawei authorization state verification failed.');
  return {
    authorizationCode,
    idToken: textOf(account, 'idToken'),
    openId: textOf(account, 'openId', 'openID'),
    unionId: textOf(account, 'unionId', 'unionID'),
    state,
    nonce,
  };
}

function textOf(account: JsonObject, ...spellings: readonly string[]): string | null {
  // Spellings are tried in order, and the first value that is neither null nor undefined is taken,
  // even if it is empty.
  return textIfAny(spellings.map((key) => account[key]).find((candidate) => candidate !== undefined && candidate !== null));
}

function describeFailure(error: unknown): SocialLoginException {
  if (isTimeout(error)) return new SocialLoginException('timeout', 'Huawei authorization timed out.', error);
  // The account service has no code of its own for this.
  const cancelled = error instanceof HostError && /cancel|取消/i.test(`${error.code} ${error.message}`);
  return cancelled
    ? new SocialLoginException('cancelled', 'Huawei authorization was cancelled.', error)
    : failed('Huawei authorization failed.', error);
}

function failed(message: string, cause?: unknown): SocialLoginException {
  return new SocialLoginException('authorizationFailed', message, cause);
}
