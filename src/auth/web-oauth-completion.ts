import { StateError } from '../base/errors';
import { anyObject, orFail } from '../base/json';
import type { SecureStore } from '../platform/secure-store';
import { locationOf, type Location } from '../ui/addresses';
import type { AppAuthLoginMethod } from './last-login-method';
import { normalizeLocation } from './redirect-target';
import type { SignInServices, WebOAuthOutcome } from './sign-in-services';
import {
  completeWebOAuthCallback,
  PendingWebOAuthFlowStore,
  SocialWebOAuthException,
  type PendingWebOAuthFlow,
} from './web-oauth-flow';

/** What a user may have had to prove their identity for. */
interface WebOAuthAccountActions {
  readonly unbindWechat: () => Promise<void>;
  /** Also ends the session. */
  readonly deleteAccount: () => Promise<void>;
  /** Called when WeChat has been linked. */
  readonly bound: () => void;
}

export interface WebOAuthServices extends Pick<SignInServices, 'api' | 'auth' | 'webSignIn'> {
  readonly secureStore: SecureStore;
  readonly account: WebOAuthAccountActions;
}

const accountSecurityPage = locationOf('accountSecurity');

const methods = new Map<string, AppAuthLoginMethod>([
  ['WECHAT', 'wechat'],
  ['APPLE', 'apple'],
  ['HUAWEI', 'huawei'],
]);

/** A callback that belongs to another flow must not end the one that is still under way. */
const harmless: readonly string[] = ['flowMismatch', 'providerMismatch'];

/** Finishes a sign-in on another company's page, or what else it was begun for, when the user comes back. */
export class WebOAuthCompletion {
  readonly #services: WebOAuthServices;
  readonly #flows: PendingWebOAuthFlowStore;

  constructor(services: WebOAuthServices) {
    this.#services = services;
    this.#flows = new PendingWebOAuthFlowStore(services.secureStore);
  }

  /** A user who has left `page` by the time of the answer is not signed in any more. */
  async complete(callback: URLSearchParams, page: AbortSignal): Promise<WebOAuthOutcome> {
    let wayBack = locationOf('login');
    try {
      const { purpose, userId } = await this.#flows.peekPendingWebOAuthFlow();
      if (purpose !== 'LOGIN') wayBack = accountSecurityPage;
      // Another user has signed in, or this one out, since.
      if (userId !== this.#services.auth.userId) {
        throw new SocialWebOAuthException('missingPendingFlow', 'Social web OAuth flow belongs to another session');
      }
      const { flow, answer } = await completeWebOAuthCallback(this.#flows, callback, (pending, ticket) =>
        this.#exchange(pending, ticket, page),
      );
      return { location: await this.#apply(flow, answer) };
    } catch (error) {
      if (!(error instanceof SocialWebOAuthException && harmless.includes(error.code)))
        await this.#flows.clearPendingWebOAuthFlow();
      return { error, wayBack };
    }
  }

  #exchange(
    { provider, flowId, codeVerifier, purpose }: PendingWebOAuthFlow,
    authTicket: string,
    page: AbortSignal,
  ): Promise<unknown> {
    const { api, auth } = this.#services;
    const body = { provider, authTicket, flowId, codeVerifier };
    const read = orFail(anyObject, '服务器响应异常');
    const post = () => api.post('/api/auth/social/web/complete', body, read, { noAuth: purpose === 'LOGIN' });
    return purpose === 'LOGIN' ? auth.signIn(post, methods.get(provider), page) : post();
  }

  async #apply({ purpose, operation, redirect }: PendingWebOAuthFlow, answer: unknown): Promise<Location> {
    const { auth, account } = this.#services;
    if (purpose === 'LOGIN') return normalizeLocation(redirect);
    await auth.rotateAuthenticatedTokens(answer);
    if (purpose === 'BIND_IDENTITY') {
      account.bound();
      return normalizeLocation(redirect ?? accountSecurityPage);
    }
    if (operation === 'UNBIND_WECHAT') {
      await account.unbindWechat();
      return accountSecurityPage;
    }
    if (operation !== 'DELETE_ACCOUNT') throw new UnsupportedOperationError('Unsupported WeChat account security operation');
    await account.deleteAccount();
    return locationOf('login');
  }
}

export class UnsupportedOperationError extends StateError {}
