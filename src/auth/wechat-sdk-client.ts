/*
 * Gets an authorization code from the WeChat app through the platform's SDK. A request registers
 * the app if that hasn't succeeded yet, checks that WeChat is installed, sends a random state and
 * waits for the answer that carries it back. Failures on the way become a `SocialLoginException`
 * whose kind tells callers what happened. Two fields live across calls: the shared registration
 * and the flag that keeps requests apart.
 */
import { newActivityId } from '../base/bytes';
import { isTimeout, withTimeout } from '../base/timing';
import type { WechatAuthResponse, WechatSdk } from '../platform/sign-in-providers';
import { SocialLoginException } from './social-login-exception';

/**
 * Both limits start together, so a launch that hangs fails after 10 seconds, long before the 60
 * seconds for the user's answer are over.
 */
const answerMs = 60_000;
const launchMs = 10_000;
const userCancelled = -4;
const notLaunched = 'WeChat authorization could not be launched.';

/** Asks WeChat who the user is: one question at a time in the whole app. */
export class WechatSdkClient {
  readonly #sdk: WechatSdk;
  readonly #appId: string;
  readonly #universalLink: string | null;
  #registration: Promise<void> | undefined;
  #asking = false;

  constructor(sdk: WechatSdk, config: { readonly appId: string; readonly universalLink: string }) {
    const appId = config.appId.trim();
    this.#sdk = sdk;
    // '123' becomes 'wx123', and 'wx123' stays. An empty id becomes just 'wx', which `#register`
    // takes as not configured.
    this.#appId = appId.startsWith('wx') ? appId : `wx${appId}`;
    this.#universalLink = config.universalLink.trim() || null;
  }

  async isInstalled(): Promise<boolean> {
    // Stands outside the `try`, so a failed registration keeps its own message.
    await this.#register();
    try {
      return await this.#sdk.isInstalled();
    } catch (error) {
      throw new SocialLoginException('notConfigured', 'Unable to query WeChat installation.', error);
    }
  }

  /** A code that the service exchanges for the user's identity, once. */
  async requestWechatAuthorizationCode(): Promise<string> {
    // Nothing is awaited between this check and the next line, so two calls can't both get
    // through. It also stands before the `try`: a refused call must not reset the flag of the
    // running one.
    if (this.#asking) throw new SocialLoginException('concurrentOperation', 'Another WeChat SDK operation is already active.');
    this.#asking = true;
    try {
      if (!(await this.isInstalled())) throw new SocialLoginException('clientNotInstalled', 'WeChat is not installed.');
      const state = newActivityId();
      const response = await this.#authorize(state);
      // The error code is judged before the state, so a cancellation counts as one whatever state
      // comes with it.
      if (response.errorCode === userCancelled)
        throw new SocialLoginException('cancelled', 'WeChat authorization was cancelled.');
      if (response.errorCode !== 0) throw failed('WeChat authorization failed.', response.errorCode);
      if (response.state !== state) throw failed('WeChat authorization state mismatch.');
      const code = response.code?.trim();
      if (!code) throw failed('WeChat authorization returned an empty code.');
      return code;
    } finally {
      this.#asking = false;
    }
  }

  /** Once is enough; after a failure the next question tries again. */
  #register(): Promise<void> {
    if (this.#appId === 'wx') throw new SocialLoginException('notConfigured', 'This build has no app id for WeChat.');
    // Callers that come during a registration share its promise. Both handlers go to one `then`,
    // so an error thrown by the first doesn't run the second.
    this.#registration ??= this.#sdk.register(this.#appId, this.#universalLink).then(
      (registered) => this.#registered(registered),
      (error: unknown) => this.#registered(false, error),
    );
    return this.#registration;
  }

  #registered(registered: boolean, cause?: unknown): void {
    if (registered) return;
    // Forgets the failed promise before throwing; kept, it would fail each later call without
    // asking the SDK again.
    this.#registration = undefined;
    throw new SocialLoginException('notConfigured', 'WeChat SDK registration failed.', cause);
  }

  #authorize(state: string): Promise<WechatAuthResponse> {
    // The two functions are called without their object, so an SDK implementation must not need
    // `this` in them.
    const { onAuthorization, sendAuthorization } = this.#sdk;
    // The promise's function runs at once and replaces this, so `finally` below gets the real
    // cleanup.
    let end = () => {};
    const answer = new Promise<WechatAuthResponse>((resolve, reject) => {
      // Listens before it asks: a quick answer must not be missed.
      const stop = onAuthorization(resolve);
      const timer = setTimeout(() => reject(new SocialLoginException('timeout', 'WeChat authorization timed out.')), answerMs);
      end = () => {
        stop();
        clearTimeout(timer);
      };
      // A launch that succeeds settles nothing; only the listener delivers an answer. Once the
      // promise is settled, later calls of `resolve` or `reject` have no effect.
      withTimeout(sendAuthorization({ scope: 'snsapi_userinfo', state, nonAutomatic: false }), launchMs).then(
        (opened) => opened || reject(failed(notLaunched)),
        (error: unknown) => reject(failed(isTimeout(error) ? 'WeChat authorization launch timed out.' : notLaunched, error)),
      );
    });
    return answer.finally(end);
  }
}

function failed(message: string, cause?: unknown): SocialLoginException {
  return new SocialLoginException('authorizationFailed', message, cause);
}
