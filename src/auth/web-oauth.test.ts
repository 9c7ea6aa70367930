/*
 * Runs `WebOAuthCompletion` with the real flow store over an in-memory secure store, a scripted
 * service and fake account actions. `comeBack` plays one return from the provider's page and
 * reports the outcome, the steps taken in order, the requests sent and whether the pending flow is
 * still stored. The tables cover flows that succeed, flows that belong to another user and
 * callbacks that are refused.
 */
import { expect, test, vi } from 'vitest';
import { SingleFlight } from '../base/single-flight';
import { scriptedApi } from '../foundation/scripted-service';
import { MemorySecureStore } from '../platform/memory-platform';
import { WebOAuthCompletion } from './web-oauth-completion';

/**
 * Must equal the key that the flow store reads; otherwise each case would end as
 * `missingPendingFlow`.
 */
const key = 'fennostrada.social_web_oauth.pending.v1';
/**
 * A valid sign-in that the cases change field by field. Its verifier has 43 characters, the
 * shortest length that is accepted, and it expires a minute after the file is loaded.
 */
const flow = {
  provider: 'WECHAT',
  flowId: 'flow',
  codeVerifier: 'v'.repeat(43),
  expiresAt: new Date(Date.now() + 60_000).toISOString(),
  purpose: 'LOGIN',
  redirect: '/wordbook',
};

/**
 * An object in `changes` is merged into the valid flow, a string is stored as it is to play a
 * damaged record, and null stores nothing. `userId` is the user who is signed in at the return.
 */
async function comeBack(callback: string, changes: object | string | null = {}, userId: string | null = null) {
  const stored = typeof changes === 'string' ? changes : JSON.stringify({ ...flow, ...changes });
  const secureStore = new MemorySecureStore(changes === null ? {} : { [key]: stored });
  const { api, requests } = scriptedApi({ 'POST /api/auth/social/web/complete': () => ({ token: 'token' }) });
  const steps: unknown[] = [];
  const result = { token: 'token', refreshToken: null, userId: '7', user: {} };
  // The fake `signIn` must call `ask`, because that sends the ticket. It logs its step only
  // afterwards, so a failed exchange would leave no step.
  const completion = new WebOAuthCompletion({
    api,
    secureStore,
    webSignIn: new SingleFlight(),
    auth: {
      userId,
      signIn: vi.fn(async (ask, method) => (await ask(), steps.push(`sign in with ${String(method)}`), result)),
      rotateAuthenticatedTokens: vi.fn(async () => (steps.push('renew tokens'), result)),
    },
    account: {
      bound: () => void steps.push('bound'),
      unbindWechat: async () => void steps.push('unbind WeChat'),
      deleteAccount: async () => void steps.push('delete account'),
    },
  });
  const outcome = await completion.complete(new URLSearchParams(callback), new AbortController().signal);
  return { outcome, steps, requests, kept: secureStore.values.has(key) };
}

// Each row has the changes to the flow, the location and the steps. The second shows that case and
// outer spaces in a stored record don't matter and that a blank operation counts as none. The
// third shows that a redirect to another site becomes '/'. The fourth has no redirect, so a
// binding falls back to account security.
test.each([
  [{}, '/wordbook', ['sign in with wechat']],
  [{ provider: ' wechat ', flowId: ' flow ', purpose: 'login', operation: ' ' }, '/wordbook', ['sign in with wechat']],
  [{ redirect: 'https://evil.test' }, '/', ['sign in with wechat']],
  [{ purpose: 'BIND_IDENTITY', redirect: null }, '/me/account-security', ['renew tokens', 'bound']],
  [{ purpose: 'REAUTHENTICATE', operation: 'UNBIND_WECHAT' }, '/me/account-security', ['renew tokens', 'unbind WeChat']],
  [{ purpose: 'REAUTHENTICATE', operation: 'DELETE_ACCOUNT' }, '/login', ['renew tokens', 'delete account']],
])('a user who comes back from a flow with %o goes on at %s', async (changes, location, expected) => {
  // Flows about an account need the same user in the record and in the session. The lower-case
  // 'login' of the second row is a sign-in, so both stay null there.
  const userId = 'purpose' in changes && changes.purpose !== 'login' ? '7' : null;
  const callback = 'auth_ticket=ticket&flowId=flow&provider=wechat';
  const { outcome, steps, requests, kept } = await comeBack(callback, { ...changes, userId }, userId);
  expect(outcome).toEqual({ location });
  expect(steps).toEqual(expected);
  // The service gets the normalised values, even for the row that stored ' wechat ' and ' flow '.
  expect(requests[0]?.body).toEqual({
    provider: 'WECHAT',
    authTicket: 'ticket',
    flowId: 'flow',
    codeVerifier: flow.codeVerifier,
  });
  expect(kept).toBe(false);
});

// The user is compared before the callback is looked at, so no ticket is sent. The record is
// removed as well, and the rightful user has to begin again.
test.each([
  ['a sign-in, when another user has signed in since', { userId: null }, '8'],
  ['a deletion that another user began', { purpose: 'REAUTHENTICATE', operation: 'DELETE_ACCOUNT', userId: '7' }, '8'],
  ['a binding, when its user has signed out since', { purpose: 'BIND_IDENTITY', userId: '7' }, null],
])('no other user finishes %s', async (_, changes, userId) => {
  const { outcome, steps, requests, kept } = await comeBack('auth_ticket=ticket&flowId=flow', changes, userId);
  expect(outcome).toMatchObject({ error: { code: 'missingPendingFlow' } });
  expect([steps, requests, kept]).toEqual([[], [], false]);
});

/**
 * It names no provider, which is allowed: the provider is compared only when the callback has one.
 */
const complete = 'auth_ticket=ticket&flowId=flow';

// The last column tells whether the flow outlives the failure. Only a mismatch of flow or provider
// keeps it, since such a callback may belong to something else while the real one is still to
// come. The verifier of 42 characters is one too short.
test.each([
  ['nothing begun', complete, null, 'missingPendingFlow', false],
  ['a damaged record', complete, '{', 'invalidPendingFlow', false],
  ['a verifier that is too short', complete, { codeVerifier: 'v'.repeat(42) }, 'invalidPendingFlow', false],
  ['a flow that took too long', complete, { expiresAt: new Date(Date.now() - 1).toISOString() }, 'expiredPendingFlow', false],
  ['a refusal', 'error=provider_error', {}, 'providerRejected', false],
  ['no identifier', 'auth_ticket=ticket', {}, 'incompleteCallback', false],
  ['the ticket of another flow', 'auth_ticket=ticket&flowId=other', {}, 'flowMismatch', true],
  ['the ticket of another provider', `${complete}&provider=apple`, {}, 'providerMismatch', true],
])('with %s no user is signed in', async (_, callback, changes, code, stillOpen) => {
  const { outcome, steps, requests, kept } = await comeBack(callback, changes);
  expect(outcome).toMatchObject({ error: { code }, wayBack: '/login' });
  expect([steps, requests, kept]).toEqual([[], [], stillOpen]);
});
