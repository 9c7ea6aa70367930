import { pendingWebOAuthStorageKey } from '../../auth/sign-in-services';
import { SocialLoginException } from '../../auth/social-login-exception';
import { base64Url, randomBytes } from '../../base/bytes';
import { object, text } from '../../base/json';
import { payloadOf } from '../../foundation/api-errors';
import { HostError, type HostMethod } from '../../platform/host-channels';
import type { SecureStore } from '../../platform/secure-store';
import type { VisitProvider } from '../../platform/sign-in-providers';
import { locationOf } from '../../ui/addresses';

/** Asks which of the played people signs in. Gives a code that stands for them, once. */
export async function whoIsIt(provider: string): Promise<string | null> {
  const person = prompt(`${provider}: who are you? anna, ben or mei`, 'anna');
  if (person === null) return null;
  const answer = await fetch(`/api/played/${provider}/codes`, { method: 'POST', body: JSON.stringify({ person }) });
  return object({ code: text })(payloadOf(await answer.json())).code;
}

const question = object({ state: text });

export const playedWechat: Readonly<Record<string, HostMethod>> = {
  register: () => true,
  isInstalled: () => true,
  sendAuthorization(argument) {
    const { state } = question(argument);
    // An unknown person gets an empty code, which the app refuses.
    const asked = whoIsIt('WECHAT').catch(() => '');
    void asked.then((code) =>
      dispatchEvent(new CustomEvent('fennostrada:wechat', { detail: { errorCode: code === null ? -4 : 0, code, state } })),
    );
    return true;
  },
};

export async function signInWithPlayedApple(): Promise<unknown> {
  const authorizationCode = await whoIsIt('APPLE');
  if (authorizationCode === null) throw new HostError('cancelled');
  return { authorizationCode, identityToken: base64Url(randomBytes(16)) };
}

const begun = object({ flowId: text, address: text, expiresAt: text });

/** Sends the whole page to the provider: installed apps block new windows. */
export function visitPlayedWechat(secureStore: SecureStore): VisitProvider {
  return async ({ purpose, operation, userId, post }) => {
    const codeVerifier = base64Url(randomBytes(32));
    const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(codeVerifier));
    const codeChallenge = base64Url(new Uint8Array(digest));
    const redirect = new URLSearchParams(location.search).get('redirect');
    // Also in the address, because a user who cancels goes on from there.
    const returnTo = location.origin + locationOf('webSignInCallback', { redirect });
    const answer = await post('/api/played/WECHAT/visits', { purpose, operation, codeChallenge, returnTo });
    const { address, ...flow } = begun(answer);
    const pending = { provider: 'WECHAT', ...flow, codeVerifier, purpose, operation, redirect, userId };
    await secureStore.write(pendingWebOAuthStorageKey, JSON.stringify(pending));
    location.assign(address);
    // Browsers may keep this page for a user who goes back.
    return new Promise((_, reject) => {
      addEventListener('pageshow', () => reject(new SocialLoginException('cancelled', 'The user came back')), { once: true });
    });
  };
}
