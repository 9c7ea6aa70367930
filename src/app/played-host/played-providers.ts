import { pendingWebOAuthStorageKey } from '../../auth/sign-in-services';
import { SocialLoginException } from '../../auth/social-login-exception';
import { base64Url, randomBytes } from '../../base/bytes';
import { object, text } from '../../base/json';
import { payloadOf } from '../../foundation/api-errors';
import type { SecureStore } from '../../platform/secure-store';
import {
  AppleCancelledError,
  type AppleSdk,
  type VisitProvider,
  type WechatAuthResponse,
  type WechatSdk,
} from '../../platform/sign-in-providers';

/** Asks which of the played people signs in. Gives a code that stands for them, once. */
export async function whoIsIt(provider: string): Promise<string | null> {
  const person = prompt(`${provider}: who are you? anna, ben or mei`, 'anna');
  if (person === null) return null;
  const answer = await fetch(`/api/played/${provider}/codes`, { method: 'POST', body: JSON.stringify({ person }) });
  return object({ code: text })(payloadOf(await answer.json())).code;
}

export function playedWechat(): WechatSdk {
  const listeners = new Set<(response: WechatAuthResponse) => void>();
  const answer = async (state: string) => {
    const code = await whoIsIt('WECHAT');
    for (const tell of listeners) tell({ errorCode: code === null ? -4 : 0, code, state });
  };
  return {
    register: async () => true,
    isInstalled: async () => true,
    onAuthorization(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    async sendAuthorization({ state }) {
      void answer(state);
      return true;
    },
  };
}

export const playedApple: AppleSdk = {
  async authorize() {
    const authorizationCode = await whoIsIt('APPLE');
    if (authorizationCode === null) throw new AppleCancelledError();
    return { authorizationCode, identityToken: base64Url(randomBytes(16)) };
  },
};

const begun = object({ flowId: text, address: text, expiresAt: text });

/** Sends the whole page to the provider: installed apps block new windows. */
export function visitPlayedWechat(secureStore: SecureStore): VisitProvider {
  return async ({ purpose, operation, userId, post }) => {
    const codeVerifier = base64Url(randomBytes(32));
    const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(codeVerifier));
    const codeChallenge = base64Url(new Uint8Array(digest));
    const returnTo = `${location.origin}/login/wechat/callback`;
    const answer = await post('/api/played/WECHAT/visits', { purpose, operation, codeChallenge, returnTo });
    const { address, ...flow } = begun(answer);
    const redirect = new URLSearchParams(location.search).get('redirect');
    const pending = { provider: 'WECHAT', ...flow, codeVerifier, purpose, operation, redirect, userId };
    await secureStore.write(pendingWebOAuthStorageKey, JSON.stringify(pending));
    location.assign(address);
    // Browsers may keep this page for a user who goes back.
    return new Promise((_, reject) => {
      addEventListener('pageshow', () => reject(new SocialLoginException('cancelled', 'The user came back')), { once: true });
    });
  };
}
