import { type Context, Hono } from 'hono';
import type { Backend } from '../backend';
import { answer, senderOf } from '../server/answers';
import { bodyOf, object, orNull, text } from '../server/checks';
import type { Account } from '../server/sessions';
import { endSharing } from '../statistics/sharing';
import { isLinked } from './accounts';
import { notices, notify } from './notices';
import { provesOwner } from './owner';
import { refusal } from './refusals';

const proof = object({ provider: text, phoneCode: orNull(text), code: orNull(text), authorizationCode: orNull(text) });

/** Deletes an account once its owner has proven again that it is theirs. Afterwards the service holds nothing of it. */
export function deletion(backend: Backend): Hono {
  const { accounts, sessions, smsCodes, providers } = backend;
  const { signedIn } = sessions;

  const checkProof = async (c: Context, account: Account): Promise<void> => {
    const { provider, phoneCode, code, authorizationCode } = await bodyOf(c, proof);
    if (provider === 'SMS') {
      if (account.phone === null || phoneCode === null) throw refusal('ACCOUNT_DELETION_REAUTH_REQUIRED');
      smsCodes.redeem(account.phone, 'delete-account', phoneCode);
      return;
    }
    const given = code ?? authorizationCode;
    const person = given === null ? providers.takeProof(account.id, 'DELETE_ACCOUNT') : providers.redeem(provider, given);
    if (!person) throw refusal('ACCOUNT_DELETION_REAUTH_REQUIRED');
    if (provesOwner(account, person)) return;
    // Whoever has more than one Apple ID needs to hear that this is the wrong one.
    const stranger = provider === 'APPLE' && !isLinked(account, person);
    throw refusal(stranger ? 'APPLE_IDENTITY_MISMATCH' : 'ACCOUNT_DELETION_REAUTH_FAILED');
  };

  return new Hono()
    .post('/api/user/account/deletion/sms-code', signedIn, (c) => {
      const { phone } = c.var.user.account;
      if (phone === null) throw refusal('PHONE_NOT_BOUND');
      smsCodes.send(phone, 'delete-account', senderOf(c));
      return answer(c, null);
    })
    .post('/api/user/account/deletion', signedIn, async (c) => {
      const { account } = c.var.user;
      await checkProof(c, account);
      sessions.endAll(account.id);
      endSharing(backend.store, account.id);
      accounts.remove(account);
      // Only for a verified number. Otherwise an attacker could name a number, delete the account and go on guessing its codes.
      if (account.phone !== null) smsCodes.forget(account.phone);
      notify(backend, c, account.phone, notices.deleted());
      return answer(c, null);
    });
}
